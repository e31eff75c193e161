#pragma once

#include "waveviewer/display/panel_picture.h"

#include <QWidget>

class WavePanel;

/// Where the captures of the database lie, each with its trigger: a ruler above the waves that counts from
/// the triggers, and marks over the waves.
///
/// Captures have the same length, lie one after the other, and have their triggers at the same place.
class CapturesBand : public QWidget
{
    Q_OBJECT

public:
    /// Puts itself above the waves, and plain cells above the names and values.
    explicit CapturesBand(WavePanel *panel);

    /// In the GUI thread.
    void Show(const PanelPicture &picture);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    class Marks;

    quint64 FirstCapture() const { return samples.first / samplesPerCapture; }
    quint64 LastCapture() const { return samples.last / samplesPerCapture; }
    /// Too many captures in view to tell them apart.
    bool IsDense() const;

    quint64 LabelStep() const;
    template <typename Draw>
    void ForEachStep(quint64 step, const Draw &draw) const;
    void DrawTicks(QPainter &painter) const;
    void DrawFlag(QPainter &painter, quint64 capture, QRegion &taken) const;
    void DrawLabels(QPainter &painter, QRegion &taken) const;

    Marks *marks;

    SampleRange samples;
    TimeLabel timeLabel;
    quint64 samplesPerCapture = 0; // 0 without a database
    quint64 triggerPosition = 0;   // in each capture
};
