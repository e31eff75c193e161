#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

class VantelClient;

/// Runs the administration panel of one link in the GUI thread, and brings its commands to the engine.
class VtCmdHandlerMainGuiWorker : public LoggingQObject
{
public:
    VtCmdHandlerMainGuiWorker(VantelClient *client, VtCfgLink *link);

    /// Returns when the panel is closed.
    void HandleStartAdminPanel();

    /// Takes a command of the panel over, in any thread. One without a link gets the panel's.
    void VtCmdSlot(VtCmd *cmd);

private:
    VantelClient *const client;
    VtCfgLink *const link;
};
