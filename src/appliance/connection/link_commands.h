#pragma once

#include "applianceclient/commands/vt_cmd_connection.h"

/// A command for the link that has this one flag set. The engine will own it. The GUI thread is for commands
/// that open a window or draw it anew: a call to the appliance would hold it up.
template <typename Command>
Command *LinkCommand(VtCfgLink *link, ZemCmd::ThreadType thread, void (Command::*setFlag)(bool))
{
    auto *command = new Command(thread);
    command->setCfgLink(link);
    (command->*setFlag)(true);
    return command;
}

/// Comes back to the panel when the commands before it are done, which then shows the link as it is.
inline VtCmd *UpdateUiCommand(VtCfgLink *link)
{
    return LinkCommand(link, ZemCmd::GuiThread, &VtCmdVantelConnection::setUpdateUi);
}
