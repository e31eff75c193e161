#include "foundation/widgets/default_styles.h"

#include <algorithm>
#include <QApplication>
#include <QDialog>
#include <QFile>
#include <QFileDialog>
#include <QFormLayout>
#include <QHeaderView>
#include <QLabel>
#include <QMessageBox>
#include <QPainter>
#include <QProxyStyle>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyleOption>
#include <QTableView>
#include <QTreeView>

namespace
{

/// The part of the look that a style sheet can't say.
class ApplicationStyle : public QProxyStyle
{
public:
    ApplicationStyle() : QProxyStyle("Fusion") {}

    int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override
    {
        if (metric == PM_HeaderDefaultSectionSizeVertical) // the rows of all tables
            return QFontMetrics(QApplication::font()).height() + 10;
        return QProxyStyle::pixelMetric(metric, option, widget);
    }

    /// A style sheet's padding would let the focus be drawn twice, around the row and around its text.
    QSize sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &size,
                           const QWidget *widget) const override
    {
        const bool isRow = type == CT_ItemViewItem && !qobject_cast<const QTableView *>(widget);
        return QProxyStyle::sizeFromContents(type, option, size, widget) + QSize(0, isRow ? 6 : 0);
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                       const QWidget *widget) const override
    {
        if (element != PE_FrameFocusRect)
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        // Fusion's would tint what has the focus, on top of its selection.
        if (option->state & State_KeyboardFocusChange && qobject_cast<const QAbstractItemView *>(widget)) {
            painter->save();
            painter->setPen(option->palette.color(QPalette::PlaceholderText));
            painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
            painter->restore();
        }
    }

    using QProxyStyle::polish;
    void polish(QWidget *widget) override
    {
        QProxyStyle::polish(widget);
        if (auto *header = qobject_cast<QHeaderView *>(widget))
            header->setHighlightSections(false);
        else if (qobject_cast<QScrollBar *>(widget))
            widget->installEventFilter(this);
        else if (auto *button = qobject_cast<QPushButton *>(widget))
            WidenShortButton(*button);
        else if (auto *label = qobject_cast<QLabel *>(widget))
            ShowAsItIs(*label);
        else if (qobject_cast<QDialog *>(widget)) {
            std::ranges::for_each(widget->findChildren<QFormLayout *>(), SpaceLabelsFromFields);
            widget->installEventFilter(this);
        }
    }

protected:
    /// No dialog opens larger than the screen or beyond its edge. A scroll bar with nothing to scroll keeps
    /// its place, but shows no handle, and a table's header goes on above it.
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (auto *dialog = event->type() == QEvent::Show ? qobject_cast<QDialog *>(watched) : nullptr) {
            const QSize room = RoomForWindow(*dialog->screen()).size();
            if (auto *box = qobject_cast<QMessageBox *>(dialog))
                ScrollLongText(*box, room.height());
            if (auto *files = qobject_cast<QFileDialog *>(dialog); files && !event->spontaneous())
                ShowAllColumns(*files);
            dialog->resize(dialog->size().boundedTo(room));
            // Its children show after it, and may widen it. A minimised one comes back where it stood.
            if (!event->spontaneous())
                QMetaObject::invokeMethod(
                    dialog, [dialog] { MoveOntoScreen(*dialog); }, Qt::QueuedConnection);
        }
        auto *bar = event->type() == QEvent::Paint ? qobject_cast<QScrollBar *>(watched) : nullptr;
        if (!bar || bar->minimum() < bar->maximum())
            return false;
        QPainter painter(bar);
        painter.fillRect(bar->rect(), bar->palette().window());
        const auto *table = qobject_cast<QTableView *>(bar->parentWidget()->parentWidget());
        if (table && bar->orientation() == Qt::Vertical && !table->horizontalHeader()->isHidden()) {
            QStyleOptionHeader option;
            option.initFrom(table->horizontalHeader());
            option.rect = QRect(0, 0, bar->width(), table->horizontalHeader()->height());
            table->style()->drawControl(CE_HeaderSection, &option, &painter, table->horizontalHeader());
        }
        return true;
    }

private:
    static void MoveOntoScreen(QDialog &dialog)
    {
        const QRect room = RoomForWindow(*dialog.screen());
        const QRect stands = dialog.geometry();
        const QPoint beyond = stands.bottomRight() - room.bottomRight();
        if (beyond.x() > 0 || beyond.y() > 0)
            dialog.setGeometry(QRect({std::max(room.x(), stands.x() - std::max(0, beyond.x())),
                                      std::max(room.y(), stands.y() - std::max(0, beyond.y()))},
                                     stands.size()));
    }

    /// A message box is always as large as its text.
    static void ScrollLongText(QMessageBox &box, int roomHeight)
    {
        constexpr int textWidth = 500; // at which such a box begins a new line
        constexpr int otherHeight = 100;
        auto *text = box.findChild<QLabel *>("qt_msgbox_label");
        text->setWordWrap(true);
        if (text->parentWidget() != &box || text->heightForWidth(textWidth) + otherHeight <= roomHeight)
            return;
        auto *area = new QScrollArea(&box);
        area->setFrameShape(QFrame::NoFrame);
        area->setWidgetResizable(true);
        area->setMinimumSize(textWidth, roomHeight - otherHeight);
        delete box.layout()->replaceWidget(text, area);
        area->setWidget(text);
        text->show(); // the box has shown its children already
        area->show();
    }

    /// Text from a file or a peer may look like HTML, which can open files. A label that wants HTML says so;
    /// those of message boxes and tool tips come here, too.
    static void ShowAsItIs(QLabel &label)
    {
        if (label.textFormat() == Qt::AutoText)
            label.setTextFormat(Qt::PlainText);
    }

    /// Where the desktop brings no file dialog of its own.
    static void ShowAllColumns(QFileDialog &dialog)
    {
        dialog.resize(800, 480);
        for (const QTreeView *list : dialog.findChildren<QTreeView *>())
            list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    }

    static void SpaceLabelsFromFields(QFormLayout *form)
    {
        form->setHorizontalSpacing(18);
        for (QBoxLayout *row : form->findChildren<QBoxLayout *>()) {
            if (row->spacing() < 0) // a form with two spacings hands down none
                row->setSpacing(6);
        }
    }

    /// "OK" is as wide as "Cancel". Buttons with a size of their own, as in a table's cell, keep it.
    static void WidenShortButton(QPushButton &button)
    {
        const int least = button.fontMetrics().horizontalAdvance("Cancel") + 40;
        const int wanted = button.fontMetrics().horizontalAdvance(button.text()) + 26;
        const bool isWord =
            std::ranges::any_of(button.text(), [](QChar letter) { return letter.isLetter(); });
        if (isWord && wanted < least && button.minimumWidth() == 0 &&
            qobject_cast<QDialog *>(button.window()) && button.parentWidget()->layout())
            button.setMinimumWidth(least);
    }
};

} // namespace

// What draws itself by the palette fits to the style sheet.
static QPalette DarkPalette()
{
    QPalette palette(QColor("#3a3a3a"), QColor("#262626"));
    palette.setColor(QPalette::Base, "#131313");
    palette.setColor(QPalette::AlternateBase, "#232323");
    palette.setColor(QPalette::Highlight, "#ff531f");
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, "#87cdde");
    palette.setColor(QPalette::LinkVisited, "#87cdde");
    palette.setColor(QPalette::PlaceholderText, "#7f7f7f");
    for (const QPalette::ColorRole text : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(text, Qt::white);
        palette.setColor(QPalette::Disabled, text, "#7f7f7f");
    }
    return palette;
}

QRect RoomForWindow(const QScreen &screen)
{
    const int titleBar = QApplication::style()->pixelMetric(QStyle::PM_TitleBarHeight);
    return screen.availableGeometry().adjusted(0, titleBar, 0, -titleBar / 4);
}

void SetApplicationLook()
{
    QApplication::setStyle(new ApplicationStyle);
    QApplication::setPalette(DarkPalette());
    QFile styleSheet(":/styles/default_style_linux.qss");
    if (styleSheet.open(QIODevice::ReadOnly))
        qApp->setStyleSheet(QString::fromLatin1(styleSheet.readAll()));

    // A QIntValidator would let "1,024" stand, which QString::toInt() reads as 0.
    QLocale locale;
    locale.setNumberOptions(QLocale::RejectGroupSeparator);
    QLocale::setDefault(locale);
}
