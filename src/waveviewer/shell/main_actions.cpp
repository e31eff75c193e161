#include "waveviewer/shell/main_actions.h"

#include "waveviewer/actions/user_actions.h"

UserAction *MainActions::FindEvent(Event event, bool forward)
{
    auto *action = new UserActionFind(UserAction::FromWavePane, UserAction::Find, UserAction::WorkerThread);
    action->setForward(forward);
    action->setEdgeAny(event == Event::AnyEdge);
    action->setEdgeRising(event == Event::RisingEdge);
    action->setEdgeFalling(event == Event::FallingEdge);
    action->setFindTrigger(event == Event::Trigger);
    action->setFindMarker(event == Event::Marker);
    return action;
}

UserAction *MainActions::ToggleSnap()
{
    auto *action = new UserActionFind(UserAction::FromWavePane, UserAction::Find, UserAction::WorkerThread);
    action->setToggleSnap(true);
    return action;
}

UserAction *MainActions::FindValue()
{
    auto *action = new UserActionFind(UserAction::FromWavePane, UserAction::Find, UserAction::GuiThread);
    action->setShowFindValueDialog(true);
    action->setForward(true);
    return action;
}

UserAction *MainActions::FindSignal()
{
    auto *action = new UserActionFind(UserAction::FromNamePane, UserAction::Find, UserAction::GuiThread);
    action->setShowFindSignalDialog(true);
    action->setForward(true);
    return action;
}
