#include "foundation/commands/zem_cmd_handler.h"

#include "foundation/commands/zem_cmd.h"

void ZemCmdHandler::Handle(ZemCmd *cmd)
{
    if (cmd->getThreadType() != ZemCmd::GuiThread) {
        OfferToHandlers(cmd);
        return;
    }
    if (!RunInGuiThread([this, cmd] { OfferToHandlers(cmd); })) {
        ZemRes ended;
        ended.AddErr("The program ended before the command was carried out.", ZemResErr::Error, false);
        cmd->setRes(ended);
    }
}

void ZemCmdHandler::OfferToHandlers(ZemCmd *cmd)
{
    for (ZemCmdHandler *handler : handlers) {
        if (cmd->getHandled())
            return;
        handler->Handle(cmd);
    }
}
