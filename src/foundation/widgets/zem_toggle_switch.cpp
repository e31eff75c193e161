#include "foundation/widgets/zem_toggle_switch.h"

#include <QPainter>

constexpr int trackHeight = 16;
constexpr int knobRadius = trackHeight / 2;
constexpr int margin = 3;
constexpr QColor offKnob(213, 213, 213);
constexpr QColor disabledKnob(189, 189, 189);

ZemToggleSwitch::ZemToggleSwitch(QWidget *parent)
    : QAbstractButton(parent), offset(knobRadius), onBrush(QColor(255, 83, 31)), slide(this, "offset")
{
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    slide.setDuration(120);
}

void ZemToggleSwitch::setOffset(int newOffset)
{
    offset = newOffset;
    update();
}

void ZemToggleSwitch::setBrush(const QBrush &brush)
{
    onBrush = brush;
    update();
}

QSize ZemToggleSwitch::sizeHint() const { return {2 * (trackHeight + margin), trackHeight + 2 * margin}; }

void ZemToggleSwitch::toggle() { setChecked(!on); }

void ZemToggleSwitch::setChecked(bool value)
{
    on = value;
    SlideKnob();
    emit stateChanged(on);
}

void ZemToggleSwitch::enterEvent(QEnterEvent *event)
{
    setCursor(Qt::PointingHandCursor);
    QAbstractButton::enterEvent(event);
}

// A switch is often set before its form has laid it out.
void ZemToggleSwitch::resizeEvent(QResizeEvent *event)
{
    slide.stop();
    offset = RestingOffset();
    QAbstractButton::resizeEvent(event);
}

int ZemToggleSwitch::RestingOffset() const { return on ? width() - trackHeight : knobRadius; }

void ZemToggleSwitch::SlideKnob()
{
    slide.stop();
    slide.setStartValue(on ? knobRadius : offset);
    slide.setEndValue(RestingOffset());
    slide.start();
}

void ZemToggleSwitch::paintEvent(QPaintEvent *)
{
    const QRect track = rect().adjusted(margin, margin, -margin, -margin);
    const QRect knob(offset - knobRadius, 0, height(), height());

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);

    painter.setBrush(isEnabled() && on ? onBrush : QBrush(Qt::black));
    painter.setOpacity(!isEnabled() ? 0.12 : on ? 0.5 : 0.38);
    painter.drawRoundedRect(track, knobRadius, knobRadius);

    painter.setBrush(!isEnabled() ? QBrush(disabledKnob) : on ? onBrush : QBrush(offKnob));
    painter.setOpacity(1.0);
    painter.drawEllipse(knob);
}
