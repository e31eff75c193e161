#include "appliance/cmd_handler_ui.h"

#include "appliance/admin/admin_connection_dialog.h"
#include "appliance/connection/vantel_connection_ui.h"
#include "appliance/recovery/emergency_dialog.h"
#include "foundation/commands/zem_cmd.h"

void CmdHandlerUi::Handle(ZemCmd *cmd)
{
    // The client's other commands stay in its own thread.
    if (cmd->getThreadType() != ZemCmd::GuiThread)
        return;
    const auto offer = [cmd](auto *window) {
        if (window && !cmd->getHandled())
            window->Handle(cmd);
    };
    offer(adminConnectionDialog);
    offer(vantelConnectionUi);
    offer(emergencyDialog);
}
