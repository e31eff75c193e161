#pragma once

#include <QPushButton>

/// Starts what its next click stops. The second click of a double click does nothing.
class StartStopButton : public QPushButton
{
public:
    using QPushButton::QPushButton;

protected:
    void mouseDoubleClickEvent(QMouseEvent *) override {}
};
