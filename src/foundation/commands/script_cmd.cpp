#include "foundation/commands/script_cmd.h"

#include <mutex>
#include <QRegularExpression>

// Replies are made in the threads of the front ends, and each of them empties the message.
static std::mutex dialogMessageMutex;
static QString dialogMessage;

ScriptCmd::ScriptCmd(const QString &name, const QString &context, const QStringList &words,
                     const QString &arguments)
    : name(name), levels(context.split('.')), words(words),
      arguments(arguments.isEmpty() ? Text() : arguments)
{
    for (QString &word : this->words) {
        if (word.count('"') == 2 && word.startsWith('"') && word.endsWith('"'))
            word = word.sliced(1, word.size() - 2);
    }
}

QStringList ScriptCmd::Values() const
{
    static const QRegularExpression value(R"re("([^"]*)"(?= |$)|[^ ]+)re");
    QStringList values;
    for (const QRegularExpressionMatch &match : value.globalMatch(Text()))
        values += match.captured(match.hasCaptured(1) ? 1 : 0);
    return values;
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
