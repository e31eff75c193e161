/*
 * Draws a vertical count axis from 0 at the bottom up to the count last passed to Show(), with
 * labelled main ticks and short ones between.
 */
#include "waveviewer/triggerview/events_widget_v_axis.h"

#include "waveviewer/display/panel_look.h"
#include "waveviewer/display/wave_time_scale.h"
#include "waveviewer/model/text_width.h"

#include <QPainter>

EventsWidgetVAxis::EventsWidgetVAxis(qint64 largestCount, QWidget *parent) : QWidget(parent)
{
    // The width is fixed once, for the largest count, so the charts don't shift while zooming. The
    // extra letters leave room for ticks and gaps.
    setFixedWidth(StringWidth(font(), "XXX" + QString::number(largestCount)));
}

void EventsWidgetVAxis::Show(qint64 newLastCount)
{
    lastCount = newLastCount;
    update();
}

void EventsWidgetVAxis::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), RowBackground(false));
    painter.setFont(SmallFont());
    painter.setPen(RulerColor());
    const int right = width() - 1;
    const int bottom = height() - 1;
    painter.drawLine(right, 0, right, bottom);

    const int textHeight = painter.fontMetrics().height();
    const quint64 labelStep = WaveTimeScaleRuler::LabelStep(quint64(lastCount), height(), textHeight);
    if (labelStep == 0)
        return;
    // A label step of 10 gives a tick every 2 counts. For a step below 5 the division gives 0, and
    // the loop would never advance.
    const quint64 tickStep = std::max<quint64>(1, labelStep / 5);
    const SampleRange counts = {0, quint64(lastCount) - 1}; // the last one begins where the axis ends
    for (quint64 count = 0; count <= quint64(lastCount); count += tickStep) {
        const int y = bottom - counts.Column(count, bottom);
        if (count % labelStep != 0) {
            painter.drawLine(right - 2, y, right, y);
            continue;
        }
        painter.fillRect(right - 4, y - 1, 4, 2, painter.pen().color());
        // Labels are centred on their tick but pushed inside at both ends, where half the text
        // would be cut off.
        const int textTop = std::clamp(y - textHeight / 2, 0, height() - textHeight);
        painter.drawText(0, textTop, right - 8, textHeight, Qt::AlignRight, QString::number(count));
    }
}
