#pragma once

#include <QPoint>

struct PanelTools;
class UserActionMouse;
class UserActionWheel;

/// Makes commands of what the mouse does on the columns of a panel: selecting, dragging, zooming, panning,
/// scrolling.
class PanelMouse
{
public:
    /// The tools are borrowed.
    explicit PanelMouse(PanelTools &tools) : tools(tools) {}

    void Handle(const UserActionMouse &action);
    void Scroll(const UserActionWheel &action);
    /// Letting go of Control or Shift ends what it began.
    void KeyReleased(int key);

private:
    enum Gesture { NoGesture, SnappedMarker, MovingMarker, Zooming, Panning, PressedName };

    void Press(const UserActionMouse &action);
    void Move(const UserActionMouse &action);
    void Release(const UserActionMouse &action);
    void EndZoom(int column);
    bool ToggleExpander(const QPoint &position);

    PanelTools &tools;
    Gesture gesture = NoGesture;
    QPoint start; // of the gesture
    QPoint last;
    QPoint wheelAngle; // that didn't make a whole step yet
};
