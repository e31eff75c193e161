#include "scripting/console/popup_completer.h"

#include <QListWidget>
#include <QPlainTextEdit>
#include <QScreen>
#include <QScrollBar>
#include <QVBoxLayout>

PopupCompleter::PopupCompleter(const QStringList &candidates, QWidget *parent)
    : QDialog(parent, Qt::Popup), list(new QListWidget(this))
{
    setModal(true);
    list->setUniformItemSizes(true);
    list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    list->addItems(candidates);
    list->setCurrentRow(0);
    list->installEventFilter(this);
    connect(list, &QListWidget::itemActivated, this, &PopupCompleter::ChooseCurrent);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(list);
}

/// Whole rows only.
QSize PopupCompleter::ListSize() const
{
    constexpr int mostHeight = 200;
    const int frame = 2 * list->frameWidth();
    const int rowHeight = std::max(list->sizeHintForRow(0), 1);
    const int rows = std::min(list->count(), (mostHeight - frame) / rowHeight);
    int width = 0;
    for (int row = 0; row < list->count(); ++row)
        width = std::max(width, list->fontMetrics().horizontalAdvance(list->item(row)->text()) + frame);
    if (rows < list->count())
        width += list->verticalScrollBar()->sizeHint().width();
    return {width < 100 ? 100 : width + 50, rows * rowHeight + frame};
}

bool PopupCompleter::Choose(const QPlainTextEdit &edit)
{
    list->setFont(edit.font());
    list->ensurePolished();
    const QSize size = ListSize();
    list->setFixedSize(size);

    const QRect cursor = edit.cursorRect();
    QPoint corner = edit.viewport()->mapToGlobal(cursor.bottomRight());
    if (corner.y() + size.height() > edit.screen()->geometry().bottom())
        corner = edit.viewport()->mapToGlobal(cursor.topRight()) - QPoint(0, size.height());
    move(corner);
    list->setFocus();
    return exec() == Accepted;
}

void PopupCompleter::ChooseCurrent()
{
    chosenText = list->currentItem()->text();
    accept();
}

bool PopupCompleter::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto *key = static_cast<QKeyEvent *>(event);
    if (key->key() >= Qt::Key_Home && key->key() <= Qt::Key_PageDown)
        return false; // these move through the list
    if (key->key() == Qt::Key_Escape) {
        reject();
    } else if (key->key() == Qt::Key_Return || key->key() == Qt::Key_Tab) {
        ChooseCurrent();
    } else if (!key->text().isEmpty()) {
        closingKey.reset(key->clone());
        reject();
    }
    return true;
}
