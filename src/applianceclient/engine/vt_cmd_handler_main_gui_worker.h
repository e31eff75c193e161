#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

class VantelClient;

/// Runs the administration panel of one link in the GUI thread, and brings its commands to the engine.
class VtCmdHandlerMainGuiWorker : public LoggingQObject
{
    Q_OBJECT

public:
    explicit VtCmdHandlerMainGuiWorker(VantelClient *client);

    /// Returns when the panel is closed.
    void HandleStartAdminPanel(VtCfgLink *link);

    /// Takes a command of the panel over, in any thread. One without a link gets the panel's.
    void VtCmdSlot(VtCmd *cmd);

private:
    VantelClient *client;
    VtCfgLink *panelLink = nullptr;
};
