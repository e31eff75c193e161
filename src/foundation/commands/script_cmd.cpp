#include "foundation/commands/script_cmd.h"

#include "foundation/results/message_code.h"

#include <mutex>

// Replies are made in the threads of the front ends, and each of them empties the message.
static std::mutex dialogMessageMutex;
static QString dialogMessage;

ScriptCmd::ScriptCmd(const QString &name, const QString &context, const QString &arguments)
    : name(name), levels(context.split('.')), arguments(arguments)
{
}

int ScriptCmd::ContextDown(int steps)
{
    if (position + steps >= levels.size())
        return -1;
    position += steps;
    return 0;
}

int ScriptCmd::ContextUp(int steps)
{
    if (position < steps)
        return -1;
    position -= steps;
    return 0;
}

void ScriptCmdReply::Clear()
{
    reply.clear();
    errCode = 0;
    errMsg.clear();
    setDialogMessage({});
}

QString ScriptCmdReply::getDialogMessage()
{
    const std::lock_guard lock(dialogMessageMutex);
    return dialogMessage;
}

void ScriptCmdReply::setDialogMessage(const QString &text)
{
    const std::lock_guard lock(dialogMessageMutex);
    dialogMessage = text;
}

void ScriptCmdHandler::Handle(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    for (ScriptCmdHandler *child : children) {
        child->Handle(cmd, reply);
        if (cmd->getHandled())
            return;
    }
}

void ScriptCmdHandler::UnsupportedCmdForContext(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    reply->setErrCode(-1);
    reply->setErrMsg(
        QString("Command '%1' is not supported for context '%2'.").arg(cmd->getName(), cmd->FullContext()));
    cmd->setHandled(true);
}

ZemRes ScriptCmdHandler::SplitStrings(const QString &text, QStringList &arguments)
{
    const QStringList parts = text.split('"');
    ZemRes result;
    if (parts.size() % 2 == 0) {
        result.AddErr(MessageCode::WrongQuoteCount,
                      "Invalid number of quotes.\nThe quotes should go by pair.", ZemResErr::Error, false,
                      false);
        return result;
    }
    // Every second part stood between quotes.
    for (qsizetype i = 0; i < parts.size(); ++i) {
        if (i % 2 == 1)
            arguments.append(parts[i]);
        else
            arguments.append(parts[i].split(' ', Qt::SkipEmptyParts));
    }
    return result;
}
