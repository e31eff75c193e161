#pragma once

#include "user_actions.h"

/// The requests that both the menus and the tool bar offer. Each call makes a new one.
namespace MainActions
{

template <UserAction::Type type>
UserAction *OfWindow()
{
    return new UserAction(UserAction::FromWindow, type, UserAction::GuiThread);
}

template <UserAction::Type type>
UserAction *OfMarkers()
{
    return new UserActionMarker(UserAction::FromWavePane, type);
}

template <UserAction::Type type>
UserAction *Zoom()
{
    return new UserActionZoom(UserAction::FromWavePane, type);
}

enum class Event { AnyEdge, RisingEdge, FallingEdge, Trigger, Marker };
UserAction *FindEvent(Event event, bool forward);

UserAction *ToggleSnap();
UserAction *FindValue();
UserAction *FindSignal();
UserAction *GoToSample();

} // namespace MainActions
