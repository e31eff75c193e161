#include "scripting/ch_main.h"

void chMain::Handle(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    if (cmd->getName() == "execute" && cmd->FullContext() == "close") {
        cmd->setHandled(true);
        reply->setReply("Closing...");
        emit CloseApp();
        return;
    }
    ScriptCmdHandler::Handle(cmd, reply);
    if (!cmd->getHandled()) {
        reply->setErrCode(-1);
        reply->setErrMsg(QString("Unknown context \"%1\"").arg(cmd->FullContext()));
    }
}
