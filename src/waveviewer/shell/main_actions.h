#pragma once

#include "waveviewer/actions/user_action.h"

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

} // namespace MainActions
