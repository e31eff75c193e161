#include "foundation/commands/zem_cmd_handler.h"

#include "foundation/commands/zem_cmd.h"

void ZemCmdHandler::AddHandler(ZemCmdHandler *handler)
{
    const std::lock_guard lock(mutex);
    handlers.append(handler);
}

bool ZemCmdHandler::RemoveHandler(ZemCmdHandler *handler)
{
    const std::lock_guard lock(mutex);
    return handlers.removeOne(handler);
}

QList<ZemCmdHandler *> ZemCmdHandler::Handlers() const
{
    const std::lock_guard lock(mutex);
    return handlers;
}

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
    for (ZemCmdHandler *handler : Handlers()) {
        if (cmd->getHandled())
            return;
        if (Handlers().contains(handler)) // one before it may have removed and deleted it
            handler->Handle(cmd);
    }
}
