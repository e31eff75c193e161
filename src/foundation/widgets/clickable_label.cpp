#include "foundation/widgets/clickable_label.h"

#include <QMouseEvent>
#include <QPointer>

ClickableLabel::ClickableLabel(QWidget *parent) : QLabel(parent) { ApplyStyle(); }

void ClickableLabel::SetToggleMode(bool toggle)
{
    toggleMode = toggle;
    toggled = false;
    ApplyStyle();
}

void ClickableLabel::SetHightlight(bool highlight)
{
    highlighted = highlight;
    ApplyStyle();
}

void ClickableLabel::mousePressEvent(QMouseEvent *event)
{
    pressed = true;
    ApplyStyle();
    QLabel::mousePressEvent(event);
}

void ClickableLabel::mouseReleaseEvent(QMouseEvent *event)
{
    // The receiver of a signal may delete the label.
    const QPointer<ClickableLabel> self = this;
    const bool clicked = rect().contains(event->position().toPoint());
    if (clicked && toggleMode) {
        toggled = !toggled;
        emit Toggled(toggled);
    } else if (clicked) {
        emit Clicked();
    }
    if (!self)
        return;
    pressed = false;
    ApplyStyle();
    QLabel::mouseReleaseEvent(event);
}

void ClickableLabel::ApplyStyle()
{
    QString style = QStringLiteral("QLabel { ");
    if (pressed && sunkenOnPressed)
        style += QLatin1String("border-style: sunken; border-width: 2px; ");
    if (toggleMode && toggled)
        style += QLatin1String("border-radius: 4px; background-color: lightgray; color: black; ");
    style += QLatin1String("} ");
    if (highlighted)
        style += QLatin1String("QLabel:hover { background-color: rgb(255, 207, 162); }");
    setStyleSheet(style);
}
