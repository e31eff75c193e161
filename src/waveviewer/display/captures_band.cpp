#include "captures_band.h"

#include "korvan_persistent_settings.h"
#include "text_width.h"
#include "wave_drawing.h"
#include "wave_label_view.h"
#include "wave_panel.h"
#include "wave_time_scale.h"
#include "wave_view.h"

#include <QPainter>

namespace
{

QColor TriggerColor() { return KorvanPersistentSettings::GetInstance()->getPrinterFriendlyBaWColor(Qt::red); }

/// Sets a capture apart from its neighbours.
QColor Shade() { return IsOnPaper() ? QColor(0, 0, 0, 16) : QColor(255, 255, 255, 25); }

} // namespace

/// Lies over the waves and lets the mouse through.
class CapturesBand::Marks : public QWidget
{
public:
    Marks(const CapturesBand *band, QWidget *canvas) : QWidget(canvas), band(band)
    {
        setAttribute(Qt::WA_TransparentForMouseEvents);
        setAttribute(Qt::WA_NoSystemBackground); // whatever the style sheet says
    }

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

void CapturesBand::Show(const PanelPicture &picture, quint64 newSamplesPerCapture, quint64 newTriggerPosition)
{
    samples = picture.samples;
    timeLabel = picture.timeLabel;
    samplesPerCapture = picture.hasDatabase ? newSamplesPerCapture : 0;
    triggerPosition = newTriggerPosition;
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
    QFont font = RulerFont();
    QPainter painter(this);
    painter.fillRect(rect(), RowBackground(false));
    if (samplesPerCapture == 0)
        return;
    painter.setPen(RulerColor());
    painter.drawLine(0, height() - 1, width() - 1, height() - 1);

    if (IsDense()) {
        painter.fillRect(rect().adjusted(0, 0, -1, -1), Shade());
        font.setPixelSize(13);
        painter.setFont(font);
        painter.drawText(rect(), Qt::AlignCenter,
                         tr("Number of captures displayed : %1").arg(LastCapture() - FirstCapture() + 1));
        return;
    }
    painter.setFont(font);
    const int labelWidth = StringWidth(font, timeLabel.StringFromValue(-qint64(samples.last)));
    const quint64 labelStep = WaveTimeScaleRuler::LabelStep(samples.Span(), width(), labelWidth);
    for (quint64 capture = FirstCapture(); capture <= LastCapture(); ++capture) {
        painter.setPen(RulerColor());
        if (labelStep > 0)
            DrawTicks(painter, capture, labelStep);
        DrawFlag(painter, capture);
    }
}

/// The ticks stand at round distances from the trigger.
void CapturesBand::DrawTicks(QPainter &painter, quint64 capture, quint64 labelStep) const
{
    const auto start = qint64(capture * samplesPerCapture);
    const qint64 trigger = start + qint64(triggerPosition);
    const qint64 first = std::max(start, qint64(samples.first));
    const qint64 last = std::min(start + qint64(samplesPerCapture) - 1, qint64(samples.last));
    const auto step = qint64(std::max<quint64>(1, labelStep / 10));
    const int bottom = height() - 1;
    for (qint64 tick = (first - trigger) / step; trigger + tick * step <= last; ++tick) {
        const qint64 distance = tick * step;
        if (trigger + distance < first)
            continue;
        const int column = samples.Column(quint64(trigger + distance), width());
        if (distance % qint64(labelStep) != 0) {
            painter.drawLine(column, bottom - 3, column, bottom);
            continue;
        }
        painter.fillRect(column - 1, bottom - 5, 2, 6, painter.pen().color());
        if (distance == 0)
            continue; // the flag stands there
        const QString text = timeLabel.StringFromValue(distance);
        const int textWidth = StringWidth(painter.font(), text);
        painter.drawText(column - textWidth / 2, 0, textWidth, height() - 6, Qt::AlignLeft | Qt::AlignTop,
                         text);
    }
}

/// The number of the capture stands at its trigger.
void CapturesBand::DrawFlag(QPainter &painter, quint64 capture) const
{
    const quint64 trigger = capture * samplesPerCapture + triggerPosition;
    if (!samples.Contains(trigger))
        return;
    const int column = samples.Column(trigger, width());
    const int bottom = height() - 1;
    const QString number = QString::number(capture + 1);
    const int halfWidth = (StringWidth(painter.font(), number) + 1) / 2 + 4;
    const int left = std::clamp(column - halfWidth, 0, std::max(0, width() - 2 * halfWidth - 1));
    const QRect label(left, 0, 2 * halfWidth, bottom - 5);
    painter.setPen(TriggerColor());
    painter.setBrush(TriggerColor());
    painter.drawPolygon(QPolygon({{column, bottom}, {column - 5, bottom - 5}, {column + 5, bottom - 5}}));
    painter.setBrush(RowBackground(false));
    painter.drawRect(label);
    painter.drawText(label, Qt::AlignCenter, number);
}
