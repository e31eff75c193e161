#pragma once

#include "waveviewer/actions/user_actions.h"

/// The requests that both the menus and the tool bar offer. Each call makes a new one.
namespace MainActions
{

template <UserAction::Type type>
UserAction *OfWindow()
{
    return new UserAction(UserAction::FromWindow, type, UserAction::GuiThread);
}

template <UserAction::Type type>
UserAction *OfPanel()
{
    return new UserAction(UserAction::FromWavePane, type, UserAction::WorkerThread);
}

using Event = UserActionFind::What;
inline UserAction *FindEvent(Event event, bool forward)
{
    return new UserActionFind(UserAction::FromWavePane, UserAction::WorkerThread, event, forward);
}
inline UserAction *ToggleSnap() { return FindEvent(Event::ToggleSnap, true); }
inline UserAction *FindValue()
{
    return new UserActionFind(UserAction::FromWavePane, UserAction::GuiThread, Event::ValueDialog);
}
inline UserAction *FindSignal()
{
    return new UserActionFind(UserAction::FromNamePane, UserAction::GuiThread, Event::SignalDialog);
}

} // namespace MainActions
