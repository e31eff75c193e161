#include "appliance/memory/memory_allocation_graph.h"

#include <QMouseEvent>
#include <QPainter>

static constexpr int margin = 2; // around a segment
static constexpr QColor background(64, 64, 64);
static constexpr QColor unitColour(255, 83, 31);
static constexpr QColor freeColour(0, 0, 255);
static constexpr QColor textColour(192, 192, 192);

static void DrawItem(QPainter &painter, const QRectF &area, QColor colour, bool highlighted,
                     const QString &text)
{
    if (area.width() < 0) // a share of less than the margins
        return;
    painter.setPen(QPen(colour, 2));
    colour.setAlpha(highlighted ? 128 : 64);
    painter.setBrush(colour);
    painter.drawRoundedRect(area, 2, 2);
    painter.setPen(textColour);
    painter.drawText(area, Qt::AlignCenter,
                     painter.fontMetrics().elidedText(text, Qt::ElideMiddle, int(area.width()) - 2 * margin));
}

MemoryAllocationGraph::MemoryAllocationGraph(QWidget *parent) : QWidget(parent)
{
    setMouseTracking(true);
    setMinimumHeight(75);
}

void MemoryAllocationGraph::Draw(quint32 newTotal, const QList<MemoryAllocationItem> &newItems)
{
    total = newTotal;
    items = newItems;
    update();
}

QList<qint64> MemoryAllocationGraph::Edges() const
{
    QList<qint64> edges{0};
    qint64 sum = 0;
    for (const MemoryAllocationItem &item : items) {
        sum += item.getSizeInMBytes();
        edges += total ? sum * width() / total : 0;
    }
    return edges;
}

int MemoryAllocationGraph::FindItem(QPoint point) const
{
    const QList<qint64> edges = Edges();
    for (int i = 0; i < items.size(); ++i) {
        if (edges[i] + margin <= point.x() && point.x() <= edges[i + 1] - margin)
            return i;
    }
    return freeMemory;
}

void MemoryAllocationGraph::TableItemChanged(int itemIndex)
{
    highlighted = itemIndex;
    update();
}

void MemoryAllocationGraph::mouseMoveEvent(QMouseEvent *event)
{
    const int index = FindItem(event->position().toPoint());
    if (index != highlighted) {
        TableItemChanged(index);
        emit ItemChanged(index);
    }
    QWidget::mouseMoveEvent(event);
}

void MemoryAllocationGraph::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(contentsRect(), background);
    QFont small = painter.font();
    small.setPixelSize(12);
    painter.setFont(small);

    const auto between = [this](qint64 left, qint64 right) {
        return QRectF(left + margin, margin, right - left - 2 * margin, height() - 1 - 2 * margin);
    };
    const QList<qint64> edges = Edges();
    for (int i = 0; i < items.size(); ++i)
        DrawItem(painter, between(edges[i], edges[i + 1]), unitColour, i == highlighted, items[i].getName());
    if (UsedMBytes(items) < total)
        DrawItem(painter, between(edges.last(), width() - 1), freeColour, highlighted == freeMemory, "Free");
}
