#include "foundation/commands/script_cmd.h"

#include <mutex>

// Replies are made in the threads of the front ends, and each of them empties the message.
static std::mutex dialogMessageMutex;
static QString dialogMessage;

QString Unquoted(const QString &word)
{
    const bool quoted = word.size() >= 2 && word.startsWith('"') && word.endsWith('"');
    return quoted ? word.sliced(1, word.size() - 2) : word;
}

ScriptCmd::ScriptCmd(const QString &name, const QString &context, const QString &arguments)
    : name(name), levels(context.split('.')), arguments(arguments)
{
    if (!arguments.isEmpty())
        words = {Unquoted(arguments)};
}

ScriptCmd::ScriptCmd(const QString &name, const QString &context, const QStringList &words)
    : name(name), levels(context.split('.')), words(words)
{
    QStringList cited = words;
    for (QString &word : cited) {
        if (word.contains(' '))
            word = '"' + word + '"';
    }
    arguments = cited.join(' ');
    this->words.removeAll("");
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
