#include "appliance/cmd_handler_ui.h"

#include "appliance/connection/vantel_connection_ui.h"
#include "foundation/commands/zem_cmd.h"

void CmdHandlerUi::Handle(ZemCmd *cmd)
{
    // The client's other commands stay in its own thread.
    if (vantelConnectionUi && !cmd->getHandled() && cmd->getThreadType() == ZemCmd::GuiThread)
        vantelConnectionUi->Handle(cmd);
}
