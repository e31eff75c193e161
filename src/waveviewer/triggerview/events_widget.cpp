/*
 * Triggers are drawn as bars over a range of samples, and mouse input is turned into requests and
 * hover signals. A pointer to member picks the count that sets the bar height, so one class serves
 * both kinds of chart. Dragging and the wheel never change the range here: they emit ZoomRangeReq,
 * and new bars are computed once the owner calls ZoomRange().
 */
#include "waveviewer/triggerview/events_widget.h"

#include "waveviewer/display/panel_look.h"

#include <cmath>
#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

EventsWidget::EventsWidget(const TriggerRecord &record, qint64 ScaledTriggerInfo::*count, const QColor &color,
                           const QString &title, QWidget *parent)
    : QWidget(parent), record(record), count(count), color(color)
{
    setWindowTitle(title);
    // Without tracking, move events would arrive only while a button is held, and hovering would
    // do nothing.
    setMouseTracking(true);
    setMinimumSize(200, 50);
}

void EventsWidget::ZoomRange(const SampleRange &newSamples)
{
    samples = newSamples;
    ScaleEvents();
}

void EventsWidget::resizeEvent(QResizeEvent *) { ScaleEvents(); }

void EventsWidget::ScaleEvents()
{
    // Bars depend on both the width and the range, so a change of either leads here. The largest
    // count goes out as well, to keep an axis in step with the bars.
    scaled = record.getScaledTriggerInfo(width(), samples);
    emit LargestCountChanged(scaled.largest.*count);
    update();
}

void EventsWidget::HighlightEvents(const TriggerRange &triggers)
{
    highlighted = triggers;
    update();
}

void EventsWidget::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), RowBackground(false));
    const auto draw = [&](const ScaledTriggerInfo &bar, const QColor &barColor) {
        if (bar.*count == 0)
            return;
        // A count of 5 with a largest of 20 fills a quarter of the height. Small counts still get
        // one pixel, so they don't vanish.
        const double part = double(bar.*count) / double(scaled.largest.*count);
        const int barHeight = std::max(1, int(part * height()));
        painter.fillRect(int(bar.offset) - 1, height() - barHeight, 3, barHeight, barColor);
    };
    for (const ScaledTriggerInfo &bar : std::as_const(scaled.inView))
        draw(bar, color);
    for (const ScaledTriggerInfo &bar : std::as_const(scaled.inView)) // over their neighbours
        if (bar.Triggers().Overlaps(highlighted))
            draw(bar, Qt::darkGreen);
}

void EventsWidget::Hover(const QPoint &position)
{
    ScaledTriggerInfo sum;
    for (const ScaledTriggerInfo &bar : std::as_const(scaled.inView)) {
        // One pixel to either side matches the three pixels a bar is drawn wide, so the sums may
        // cover several neighbouring bars.
        if (bar.*count == 0 || std::abs(bar.offset - position.x()) > 1)
            continue;
        if (sum.timestampCount == 0)
            sum.firstTrigger = bar.firstTrigger;
        sum.timestampCount += bar.timestampCount;
        sum.missedTriggersCount += bar.missedTriggersCount;
    }
    emit HoverIndices(sum.Triggers());

    const QString text =
        tr("Timestamp count : %1\nMissed triggers : %2").arg(sum.timestampCount).arg(sum.missedTriggersCount);
    // An empty text hides a tooltip that is still open.
    QToolTip::showText(mapToGlobal(position), sum.timestampCount ? text : QString(), this);
}

void EventsWidget::leaveEvent(QEvent *) { HighlightEvents({}); }

void EventsWidget::mousePressEvent(QMouseEvent *event)
{
    drag = {event->position().toPoint().x(), samples.first};
}

void EventsWidget::mouseReleaseEvent(QMouseEvent *) { drag.reset(); }

void EventsWidget::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint position = event->position().toPoint();
    if (!rect().contains(position))
        return;
    if (drag) {
        // The shift is counted from where the button went down, so rounding doesn't add up over
        // many moves. With 1000 samples on 200 pixels, 10 pixels to the right ask for a start 50
        // samples earlier.
        const double samplesPerPixel = double(samples.Span() + 1) / width();
        const auto moved = qint64(samplesPerPixel * (position.x() - drag->x));
        emit ZoomRangeReq(qint64(drag->firstSample) - moved, samples.Span() + 1);
    }
    Hover(position);
}

void EventsWidget::wheelEvent(QWheelEvent *event)
{
    const int delta = event->angleDelta().y();
    if (delta == 0)
        return;
    const auto first = qint64(samples.first);
    const auto shown = qint64(samples.Span() + 1);
    if (event->modifiers() == Qt::NoModifier) {
        const qint64 step = std::max<qint64>(1, shown / 8);
        emit ZoomRangeReq(delta > 0 ? first - step : first + step, quint64(shown));
    } else if (event->modifiers() == Qt::ControlModifier) {
        // The sample under the mouse stays there.
        const qint64 half = std::max<qint64>(1, shown / 2);
        const qint64 less = delta > 0 ? half : -half;
        // Of 100 samples with the mouse at a quarter of the width, zooming in drops 50, 12 of them
        // on the left. Zooming out adds 50, and rounding down puts 13 on the left.
        const auto lessOnTheLeft = qint64(std::floor(double(less) * event->position().x() / width()));
        emit ZoomRangeReq(first + lessOnTheLeft, quint64(shown - less));
    }
}
