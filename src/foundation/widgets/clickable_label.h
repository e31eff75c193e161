#pragma once

#include <QLabel>

/// A picture or text that acts as a button or, in toggle mode, as a switch.
class ClickableLabel : public QLabel
{
    Q_OBJECT

public:
    explicit ClickableLabel(QWidget *parent = nullptr);

    void SetToggleMode(bool toggle);
    void SetSunkenOnPressed(bool sunken) { sunkenOnPressed = sunken; }
    /// Under the mouse.
    void SetHightlight(bool highlight);

    bool Enabled() const { return toggled; }

signals:
    void Clicked();
    void Toggled(bool enabled);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    void ApplyStyle();

    bool toggleMode = false;
    bool highlighted = false;
    bool toggled = false;
    bool sunkenOnPressed = true;
    bool pressed = false;
};
