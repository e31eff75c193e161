#include "foundation/widgets/zem_log_widget.h"

#include "foundation/widgets/zem_msg_box.h"

#include <QMenu>

ZemLogWidget::ZemLogWidget(QWidget *parent) : SteadyTextEdit(parent), ZemLog(parent)
{
    setReadOnly(true);
    setUndoRedoEnabled(false);     // would keep every line twice
    setMaximumBlockCount(100'000); // some 70 MB, in sessions that run for days
    setContextMenuPolicy(Qt::CustomContextMenu);
    connect(this, &QWidget::customContextMenuRequested, this, &ZemLogWidget::ShowContextMenu);
}

void ZemLogWidget::Log(const QString &text, ZemLog::MessageType type, bool msgBox)
{
    using ShowBox = QMessageBox::StandardButton (*)(QWidget *, const QString &, QMessageBox::StandardButtons,
                                                    QMessageBox::StandardButton);
    ShowBox showBox = nullptr;
    if (msgBox) {
        switch (type) {
        case Info:
            showBox = &ZemMsgBox::information;
            break;
        case Warning:
            showBox = &ZemMsgBox::warning;
            break;
        case Error:
        case CriticalError:
            showBox = &ZemMsgBox::critical;
            break;
        case Debug:
        case Broadcast:
        case TypeCount:
            break;
        }
    }

    // A box that isn't shown comes back as a line of the log.
    if (!showBox || WorkFor::CanTell())
        ZemLog::Log(text, type, msgBox);
    if (showBox)
        showBox(qobject_cast<QWidget *>(owner), text, QMessageBox::Ok, QMessageBox::NoButton);
}

void ZemLogWidget::AppendHtmlText(const QString &html)
{
    appendHtml(html);
    ZemLog::AppendHtmlText(html);
    // The newest line, unless the user has clicked into an older one to read on there.
    if (textCursor().atEnd())
        ensureCursorVisible();
}

void ZemLogWidget::ShowContextMenu(QPoint position)
{
    const std::unique_ptr<QMenu> menu(createStandardContextMenu());
    menu->addSeparator();
    menu->addAction(tr("Clear All"), this, &ZemLogWidget::ClearAll);
    menu->exec(mapToGlobal(position));
}

void ZemLogWidget::ClearAll() { clear(); }
