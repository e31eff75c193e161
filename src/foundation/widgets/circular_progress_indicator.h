#pragma once

#include <QBasicTimer>
#include <QColor>
#include <QWidget>

/// Turning spokes that say: the program is busy.
class CircularProgressIndicator : public QWidget
{
    Q_OBJECT
    Q_PROPERTY(int delay READ animationDelay WRITE setAnimationDelay)
    Q_PROPERTY(bool displayedWhenStopped READ isDisplayedWhenStopped WRITE setDisplayedWhenStopped)
    Q_PROPERTY(QColor color READ color WRITE setColor)

public:
    explicit CircularProgressIndicator(QWidget *parent = nullptr);

    int animationDelay() const { return delay; }
    bool isAnimated() const { return timer.isActive(); }
    bool isDisplayedWhenStopped() const { return displayedWhenStopped; }
    const QColor &color() const { return spokeColor; }

    QSize sizeHint() const override { return {20, 20}; }
    int heightForWidth(int width) const override { return width; }

public slots:
    void startAnimation();
    void stopAnimation();
    void setAnimationDelay(int newDelay);
    void setDisplayedWhenStopped(bool state);
    void setColor(const QColor &color);

protected:
    void timerEvent(QTimerEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    int angle = 0;
    QBasicTimer timer;
    int delay = 40;
    bool displayedWhenStopped = false;
    QColor spokeColor = Qt::black;
};

using ZemCircularProgress = CircularProgressIndicator;
