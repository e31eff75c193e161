#include "foundation/widgets/circular_progress_indicator.h"

#include <QPainter>
#include <QTimerEvent>

constexpr int spokeCount = 12;
constexpr int degreesPerSpoke = 360 / spokeCount;

CircularProgressIndicator::CircularProgressIndicator(QWidget *parent) : QWidget(parent)
{
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    setFocusPolicy(Qt::NoFocus);
}

void CircularProgressIndicator::startAnimation()
{
    angle = 0;
    if (!timer.isActive())
        timer.start(delay, this);
}

void CircularProgressIndicator::stopAnimation()
{
    timer.stop();
    update();
}

void CircularProgressIndicator::setAnimationDelay(int newDelay)
{
    delay = newDelay;
    if (timer.isActive())
        timer.start(delay, this);
}

void CircularProgressIndicator::setDisplayedWhenStopped(bool state)
{
    displayedWhenStopped = state;
    update();
}

void CircularProgressIndicator::setColor(const QColor &color)
{
    spokeColor = color;
    update();
}

void CircularProgressIndicator::timerEvent(QTimerEvent *event)
{
    if (event->timerId() != timer.timerId()) {
        QWidget::timerEvent(event);
        return;
    }
    angle = (angle + degreesPerSpoke) % 360;
    update();
}

void CircularProgressIndicator::paintEvent(QPaintEvent *)
{
    if (!isAnimated() && !displayedWhenStopped)
        return;

    const int diameter = qMin(width(), height());
    const int outerRadius = int((diameter - 1) * 0.5);
    const int innerRadius = int((diameter - 1) * 0.5 * 0.38);
    const int spokeLength = outerRadius - innerRadius;
    const int spokeWidth = int(spokeLength * (diameter > 32 ? 0.23 : 0.35));
    const int cornerRadius = spokeWidth / 2;
    const QRect spoke(int(-spokeWidth / 2.0), -outerRadius, spokeWidth, spokeLength);

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.translate((width() - 1) / 2, (height() - 1) / 2);
    painter.rotate(angle);
    for (int i = 0; i < spokeCount; ++i) {
        QColor color = spokeColor;
        color.setAlphaF(1.0f - float(i) / spokeCount);
        painter.setBrush(color);
        painter.drawRoundedRect(spoke, cornerRadius, cornerRadius);
        painter.rotate(-degreesPerSpoke);
    }
}
