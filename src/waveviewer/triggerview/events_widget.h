#pragma once

#include "waveviewer/triggerview/trigger_record.h"

#include <optional>
#include <QWidget>

/// Shows a trigger record as bars over its samples. The mouse asks for other samples; the owner decides, and
/// shows the same ones in all its widgets.
class EventsWidget : public QWidget
{
    Q_OBJECT

public:
    /// The record is borrowed. The bars are as high as the count says.
    EventsWidget(const TriggerRecord &record, qint64 ScaledTriggerInfo::*count, const QColor &color,
                 const QString &title, QWidget *parent);

    void ZoomRange(const SampleRange &newSamples);
    /// Those under the mouse, wherever it points at them.
    void HighlightEvents(const TriggerRange &triggers);

signals:
    void HoverIndices(const TriggerRange &triggers);
    /// The first sample may lie before the record, and the range may go beyond its end.
    void ZoomRangeReq(qint64 firstSample, quint64 nrOfSamples);
    void LargestCountChanged(qint64 count);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void ScaleEvents();
    void Hover(const QPoint &position);

    struct Drag {
        int x;
        quint64 firstSample;
    };

    const TriggerRecord &record;
    qint64 ScaledTriggerInfo::*const count;
    const QColor color;

    SampleRange samples;
    ScaledTriggerInfoList scaled;
    TriggerRange highlighted;
    std::optional<Drag> drag;
};

class TriggerEventsWidget : public EventsWidget
{
public:
    TriggerEventsWidget(const TriggerRecord &record, QWidget *parent)
        : EventsWidget(record, &ScaledTriggerInfo::timestampCount, Qt::red, tr("Triggers"), parent)
    {
    }
};

class MissedTriggersEventsWidget : public EventsWidget
{
public:
    MissedTriggersEventsWidget(const TriggerRecord &record, QWidget *parent)
        : EventsWidget(record, &ScaledTriggerInfo::missedTriggersCount, Qt::blue, tr("Missed Triggers"),
                       parent)
    {
    }
};
