#include "waveviewer/interaction/panel_mouse.h"

#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/display/wave_view.h"
#include "waveviewer/interaction/drag_and_drop.h"
#include "waveviewer/interaction/panel_tools.h"
#include "waveviewer/interaction/wave_context_menu.h"

#include <cstdlib>
#include <QApplication>
#include <QCursor>

namespace
{

std::optional<quint32> RowAt(WavePanel *panel, const QPoint &position)
{
    const std::lock_guard lock(panel->getRefreshMutex());
    const CfgObject *row = panel->FindCfgObjectFromMousePos(position);
    return row ? std::optional(row->getObjectId()) : std::nullopt;
}

bool IsSelected(WavePanel *panel, quint32 rowId)
{
    const std::lock_guard lock(panel->getRefreshMutex());
    const CfgObject *row = panel->GetWavesCfg()->Object(rowId);
    return row && row->getSelected();
}

void SetCursor(WavePanel *panel, Qt::CursorShape shape)
{
    QWidget *canvas = panel->GetWaveView()->Canvas();
    QMetaObject::invokeMethod(canvas, [canvas, shape] { canvas->setCursor(shape); });
}

} // namespace

void PanelMouse::Handle(const UserActionMouse &action)
{
    switch (action.getEvent()) {
    case UserActionMouse::Event::Press:
        return Press(action);
    case UserActionMouse::Event::Move:
        return Move(action);
    case UserActionMouse::Event::Release:
        return Release(action);
    }
}

void PanelMouse::Press(const UserActionMouse &action)
{
    const Qt::KeyboardModifiers modifiers = action.getModifiers();
    const bool isLeft = action.getButton() == Qt::LeftButton;
    gesture = NoGesture;
    start = last = action.getPosition();
    if (action.getSource() == UserAction::FromNamePane) {
        const bool selects =
            modifiers == Qt::NoModifier || modifiers == Qt::ShiftModifier || modifiers == Qt::ControlModifier;
        if (isLeft && selects && !ToggleExpander(start))
            gesture = PressedName;
    } else if (action.getSource() == UserAction::FromWavePane) {
        if (isLeft ? modifiers == Qt::ControlModifier
                   : action.getButton() == Qt::MiddleButton && modifiers == Qt::NoModifier) {
            gesture = Zooming;
            tools.panel->GetWaveView()->ShowZoomBand({{start.x(), start.x()}});
        } else if (isLeft && modifiers == Qt::NoModifier) {
            gesture = tools.markers.MarkerCatch(start.x()) ? SnappedMarker : MovingMarker;
        } else if (isLeft && modifiers & Qt::ShiftModifier) {
            gesture = Panning;
            SetCursor(tools.panel, Qt::SizeAllCursor);
        }
    }
}

void PanelMouse::Move(const UserActionMouse &action)
{
    const QPoint position = action.getPosition();
    switch (gesture) {
    case NoGesture:
        break;
    case SnappedMarker: // a hand that isn't quite still doesn't tear it off its transition
        if (std::abs(position.x() - start.x()) <= MarkerCommands::snapDistance)
            break;
        gesture = MovingMarker;
        [[fallthrough]];
    case MovingMarker:
        tools.markers.MarkerMove(position.x());
        break;
    case Zooming:
        tools.panel->GetWaveView()->ShowZoomBand({{start.x(), position.x()}});
        break;
    case Panning:
        tools.panel->Pan(position - last);
        break;
    case PressedName:
        if (std::abs(position.y() - start.y()) < QApplication::startDragDistance() ||
            action.getModifiers() & ~Qt::ControlModifier)
            break;
        gesture = NoGesture;
        if (const std::optional<quint32> row = RowAt(tools.panel, start);
            row && !IsSelected(tools.panel, *row))
            tools.selection.Select(row, Qt::NoModifier);
        tools.dragAndDrop->StartDrag(action.getModifiers() == Qt::ControlModifier);
        break;
    }
    last = position;
}

void PanelMouse::Release(const UserActionMouse &action)
{
    const QPoint position = action.getPosition();
    const std::optional<quint32> row = RowAt(tools.panel, position);
    if (action.getButton() == Qt::RightButton) {
        if (row)
            tools.selection.Add(*row);
        WaveContextMenu::Show(tools.panel);
        return;
    }
    const Gesture ended = std::exchange(gesture, NoGesture);
    if (ended == Zooming)
        return EndZoom(position.x());
    if (ended == Panning)
        SetCursor(tools.panel, Qt::ArrowCursor);
    const bool panned = ended == Panning && position != start;
    if (action.getButton() == Qt::LeftButton && !panned)
        tools.selection.Select(row, action.getModifiers());
}

void PanelMouse::EndZoom(int column)
{
    tools.panel->GetWaveView()->ShowZoomBand({});
    if (column == start.x())
        return;
    const ViewPort *viewPort = tools.panel->GetViewPort();
    const int width = viewPort->Size().width();
    const SampleRange samples = viewPort->Samples();
    tools.panel->StoreZoomPosition();
    tools.panel->Zoom(samples.Nearest(start.x(), width), samples.Nearest(column, width));
}

void PanelMouse::KeyReleased(int key)
{
    if (key == Qt::Key_Control && gesture == Zooming) {
        gesture = NoGesture;
        EndZoom(last.x());
    } else if (key == Qt::Key_Shift && gesture == Panning) {
        gesture = NoGesture;
        SetCursor(tools.panel, Qt::ArrowCursor);
    }
}

void PanelMouse::Scroll(const UserActionWheel &action)
{
    constexpr int step = 120;
    const QPoint turned = action.getTurned();
    wheelAngle += turned;
    const QPoint steps(wheelAngle.x() / step, wheelAngle.y() / step);
    wheelAngle = {wheelAngle.x() % step, wheelAngle.y() % step};

    const bool onWaves = action.getSource() == UserAction::FromWavePane;
    const bool upwards = turned.y() > 0;
    if (steps.y() == 0) {
        if (steps.x() != 0 && onWaves)
            tools.panel->HScroll(turned.x() > 0, 1);
    } else if (onWaves && action.getModifiers() == Qt::ControlModifier) {
        upwards ? tools.panel->ZoomIn() : tools.panel->ZoomOut();
    } else if (onWaves && action.getModifiers() == Qt::ShiftModifier) {
        tools.panel->HScroll(upwards, 1);
    } else {
        tools.panel->VScroll(upwards, false);
    }
}

/// False when there is none.
bool PanelMouse::ToggleExpander(const QPoint &position)
{
    std::optional<quint32> bus;
    {
        const std::lock_guard lock(tools.panel->getRefreshMutex());
        CfgObject *row = tools.panel->ExpanderAt(position);
        if (!row)
            return false;
        if (row->getObjectType() == CfgObject::Wave)
            bus = row->getObjectId();
        else
            tools.editing.Change(RefreshGroups, [&] {
                row->setExpanded(!row->getExpanded());
                tools.panel->GetWavesCfg()->UpdateObjects();
            });
    }
    if (bus)
        tools.buses.BusExpand(*bus);
    return true;
}
