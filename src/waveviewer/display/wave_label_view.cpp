#include "waveviewer/display/wave_label_view.h"

#include "foundation/widgets/look.h"
#include "waveviewer/display/panel_look.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/text_width.h"

#include <algorithm>
#include <QHelpEvent>
#include <QPainter>
#include <QScrollBar>
#include <QToolTip>

namespace
{

/// By LabelRow::Icon.
constexpr const char *iconFiles[] = {
    nullptr,
    ":/images/single-bit.png",
    ":/images/arrow-right.png",
    ":/images/arrow-down.png",
    ":/images/icons/group_collapsed.png",
    ":/images/icons/group_expanded.png",
};

void DrawRow(QPainter &painter, const LabelRow &row, const QPixmap &icon, const QRect &place,
             int horizontalOffset)
{
    painter.setClipRect(place); // a text may be higher than its row
    painter.fillRect(place, RowBackground(row.selected));
    painter.setPen(KorvanPersistentSettings::GetInstance()->getFontColor(row.color));
    const int textX = place.left() + row.TextStart() - horizontalOffset;
    const QRect room(textX, place.top(), place.right() + 1 - textX, place.height());
    // Cut off without a sign, a value would read as another number, and a name as another signal's.
    painter.drawText(room, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
                     painter.fontMetrics().elidedText(row.text, Qt::ElideRight, room.width()));
    painter.drawPixmap(place.left() + row.indent - horizontalOffset + 1,
                       place.top() + (place.height() - icon.deviceIndependentSize().toSize().height()) / 2,
                       icon);
    if (row.separator) {
        constexpr int gap = 5;
        constexpr int thickness = 2;
        const int y = place.center().y();
        const int textEnd = textX + StringWidth(painter.font(), row.text);
        painter.fillRect(place.left(), y, textX - gap - place.left(), thickness, painter.pen().color());
        painter.fillRect(textEnd + gap, y, place.right() + 1 - textEnd - gap, thickness,
                         painter.pen().color());
    }
}

} // namespace

/// A tool tip doesn't break a text without spaces by itself, and would be wider than any screen.
static QString InLines(QString text)
{
    constexpr qsizetype lineLength = 96;
    for (qsizetype end = lineLength; end < text.size(); end += lineLength + 1)
        text.insert(end, '\n');
    return text;
}

class WaveLabelView::Rows : public DrawingWidget
{
public:
    Rows(UserAction::Source source, QWidget *parent) : DrawingWidget(source, parent)
    {
        for (const char *file : iconFiles)
            icons.append(file ? Picture(file) : QPixmap());
    }

    QList<LabelRow> rows;
    int horizontalOffset = 0;

protected:
    /// Texts are often wider than the column.
    bool event(QEvent *event) override
    {
        if (event->type() != QEvent::ToolTip)
            return DrawingWidget::event(event);
        const auto *help = static_cast<const QHelpEvent *>(event);
        const int y = help->y();
        const auto row = std::ranges::find_if(
            rows, [y](const LabelRow &row) { return row.top <= y && y < row.top + row.height; });
        QToolTip::showText(help->globalPos(), row == rows.end() ? QString() : InLines(row->text), this);
        return true;
    }
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::SmoothPixmapTransform); // the icons, at a scale like 1.25
        painter.fillRect(rect(), RowBackground(false));
        painter.setFont(KorvanPersistentSettings::GetInstance()->getDefaultFont());
        for (const LabelRow &row : std::as_const(rows))
            DrawRow(painter, row, icons[row.icon], QRect(0, row.top, width(), row.height), horizontalOffset);
    }

private:
    QList<QPixmap> icons;
};

WaveLabelView::WaveLabelView(UserAction::Source source, QWidget *timeScaleCell, QWidget *parent)
    : WaveViewBase(parent), rows(new Rows(source, this)), scrollBar(new QScrollBar(Qt::Horizontal, this))
{
    Build(rows, timeScaleCell, scrollBar);
    connect(rows, &DrawingWidget::Resized, this, &WaveLabelView::UpdateScrollBar);
    connect(scrollBar, &QScrollBar::valueChanged, this, [this](int value) {
        horizontalOffset = rows->horizontalOffset = value;
        rows->update();
    });
}

void WaveLabelView::Show(const QList<LabelRow> &newRows, int width)
{
    rows->rows = newRows;
    for (QWidget *cell : findChildren<QWidget *>(Qt::FindDirectChildrenOnly)) // all have the same background
        cell->update();
    widestRow = width;
    UpdateScrollBar();
}

void WaveLabelView::UpdateScrollBar()
{
    scrollBar->setRange(0, std::max(0, widestRow + spaceBehindText - rows->width()));
    scrollBar->setPageStep(rows->width() * 4 / 5);
}

QList<QPixmap> WaveLabelView::GetImages(const QList<quint32> &objectIds) const
{
    QList<QPixmap> images;
    for (const quint32 id : objectIds) {
        const auto row = std::ranges::find(rows->rows, id, &LabelRow::objectId);
        if (row != rows->rows.end())
            images.append(rows->grab(QRect(0, row->top, rows->width(), row->height)));
    }
    return images;
}
