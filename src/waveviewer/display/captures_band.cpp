#include "waveviewer/display/captures_band.h"

#include "waveviewer/display/overlay.h"
#include "waveviewer/display/panel_look.h"
#include "waveviewer/display/wave_label_view.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/display/wave_time_scale.h"
#include "waveviewer/display/wave_view.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/text_width.h"

#include <QPainter>

namespace
{

QColor TriggerColor() { return KorvanPersistentSettings::GetInstance()->getPrinterFriendlyBaWColor(Qt::red); }

/// Sets a capture apart from its neighbours.
QColor Shade() { return IsOnPaper() ? QColor(0, 0, 0, 16) : QColor(255, 255, 255, 25); }

} // namespace

/// Over the waves.
class CapturesBand::Marks : public Overlay
{
public:
    Marks(const CapturesBand *band, QWidget *canvas) : Overlay(canvas), band(band) {}

protected:
    void paintEvent(QPaintEvent *) override
    {
        if (band->samplesPerCapture == 0 || band->IsDense())
            return;
        QPainter painter(this);
        painter.setPen(QPen(TriggerColor(), 1, Qt::DotLine));
        const SampleRange &samples = band->samples;
        for (quint64 capture = band->FirstCapture(); capture <= band->LastCapture(); ++capture) {
            const quint64 start = capture * band->samplesPerCapture;
            if (capture % 2 == 1) {
                const int left = samples.Column(start, width());
                const int right = samples.Column(start + band->samplesPerCapture, width());
                painter.fillRect(left, 0, right - left, height(), Shade());
            }
            const quint64 trigger = start + band->triggerPosition;
            if (samples.Contains(trigger)) {
                const int column = samples.Column(trigger, width());
                painter.drawLine(column, 0, column, height());
            }
        }
    }

private:
    const CapturesBand *band;
};

CapturesBand::CapturesBand(WavePanel *panel) : marks(new Marks(this, panel->GetWaveView()->Canvas()))
{
    panel->GetWaveView()->SetCapturesBand(this);
    for (WaveViewBase *column : {panel->GetNameView(), panel->GetValueView()})
        column->SetCapturesBand(new WaveTimeScaleLabel(column));
    setFixedHeight(WaveTimeScaleLabel::height);
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void CapturesBand::Show(const PanelPicture &picture)
{
    samples = picture.samples;
    timeLabel = picture.timeLabel;
    samplesPerCapture = picture.samplesPerCapture;
    triggerPosition = picture.triggerPosition;
    update();
    marks->resize(marks->parentWidget()->size());
    marks->update();
}

bool CapturesBand::IsDense() const
{
    constexpr quint64 leastWidth = 10;
    const quint64 boundaries = LastCapture() - FirstCapture();
    return boundaries > 0 && quint64(width()) / boundaries < leastWidth && samples.Span() > quint64(width());
}

void CapturesBand::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), RowBackground(false));
    if (samplesPerCapture == 0)
        return;
    painter.setPen(RulerColor());
    painter.drawLine(0, height() - 1, width() - 1, height() - 1);

    if (IsDense()) {
        painter.fillRect(rect().adjusted(0, 0, -1, -1), Shade());
        painter.setFont(SmallFont(13));
        painter.drawText(rect(), Qt::AlignCenter,
                         tr("Number of captures displayed : %1").arg(LastCapture() - FirstCapture() + 1));
        return;
    }
    painter.setFont(SmallFont());
    DrawTicks(painter);
    QRegion taken;
    for (quint64 capture = FirstCapture(); capture <= LastCapture(); ++capture)
        DrawFlag(painter, capture, taken);
    DrawLabels(painter, taken);
}

/// About as far apart as those of the time scale.
quint64 CapturesBand::LabelStep() const
{
    return WaveTimeScaleRuler::LabelStep(samples.Span(), width(),
                                         StringWidth(SmallFont(), timeLabel.TickText(qint64(samples.last))));
}

/// Goes over the places in view that are so many samples apart, in each capture counted from its trigger.
template <typename Draw>
void CapturesBand::ForEachStep(quint64 step, const Draw &draw) const
{
    const auto length = qint64(step);
    for (quint64 capture = FirstCapture(); capture <= LastCapture(); ++capture) {
        const auto start = qint64(capture * samplesPerCapture);
        const qint64 trigger = start + qint64(triggerPosition);
        const qint64 first = std::max(start, qint64(samples.first)) - trigger;
        const qint64 last = std::min(start + qint64(samplesPerCapture) - 1, qint64(samples.last)) - trigger;
        for (qint64 distance = first / length * length; distance <= last; distance += length)
            if (distance >= first)
                draw(samples.Column(quint64(trigger + distance), width()), distance);
    }
}

void CapturesBand::DrawTicks(QPainter &painter) const
{
    const quint64 labelStep = LabelStep();
    if (labelStep == 0)
        return;
    const int bottom = height() - 1;
    ForEachStep(std::max<quint64>(1, labelStep / 10), [&](int column, qint64 distance) {
        if (distance % qint64(labelStep) == 0)
            painter.fillRect(column - 1, bottom - 5, 2, 6, painter.pen().color());
        else
            painter.drawLine(column, bottom - 3, column, bottom);
    });
}

/// The number of the capture stands at its trigger, where there is place for it.
void CapturesBand::DrawFlag(QPainter &painter, quint64 capture, QRegion &taken) const
{
    const quint64 trigger = capture * samplesPerCapture + triggerPosition;
    if (!samples.Contains(trigger))
        return;
    const int column = samples.Column(trigger, width());
    const int bottom = height() - 1;
    painter.setPen(TriggerColor());
    painter.setBrush(TriggerColor());
    painter.drawPolygon(QPolygon({{column, bottom}, {column - 5, bottom - 5}, {column + 5, bottom - 5}}));

    const QString number = QString::number(capture + 1);
    const int halfWidth = (StringWidth(painter.font(), number) + 1) / 2 + 4;
    const int left = std::clamp(column - halfWidth, 0, std::max(0, width() - 2 * halfWidth - 1));
    const QRect label(left, 0, 2 * halfWidth, bottom - 5);
    if (taken.intersects(label))
        return;
    taken += label.adjusted(0, 0, 1, 0);
    painter.setBrush(RowBackground(false));
    painter.drawRect(label);
    painter.drawText(label, Qt::AlignCenter, number);
}

/// Between the flags, and whole or not at all.
void CapturesBand::DrawLabels(QPainter &painter, QRegion &taken) const
{
    const quint64 labelStep = LabelStep();
    if (labelStep == 0)
        return;
    painter.setPen(RulerColor());
    ForEachStep(labelStep, [&](int column, qint64 distance) {
        constexpr int gap = 3;
        const QString text = timeLabel.StringFromValue(distance);
        const int textWidth = StringWidth(painter.font(), text);
        const int left = std::clamp(column - textWidth / 2, 0, std::max(0, width() - textWidth));
        const QRect place(left, 0, textWidth, height() - 6);
        if (distance == 0 || taken.intersects(place.adjusted(-gap, 0, gap, 0)))
            return;
        taken += place;
        painter.drawText(place, Qt::AlignLeft | Qt::AlignTop, text);
    });
}
