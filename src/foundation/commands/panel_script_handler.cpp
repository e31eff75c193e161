#include "foundation/commands/panel_script_handler.h"

#include "foundation/results/return_messages.h"
#include "foundation/settings/app_volatile_settings.h"

#include <algorithm>

ScriptAnswer ScriptAnswer::Refusal(const QString &message, int code)
{
    ScriptAnswer answer;
    answer.code = code;
    answer.message = message;
    return answer;
}

ScriptAnswer ScriptAnswer::InvalidParameter(const QString &word)
{
    return Refusal(QString("Parameter %1 is invalid!").arg(word));
}

ScriptAnswer ScriptAnswer::CatalogueError(int code)
{
    return code == 0 ? ScriptAnswer() : Refusal(ReturnMessages::GetInstance()->LongMsg(code), code);
}

ScriptAnswer ScriptAnswer::MissingExtension() { return CatalogueError(MessageCode::WrongArgumentCount); }

ScriptAnswer ScriptAnswer::Of(const ZemRes &result, const QString &text)
{
    if (!result.HasError())
        return text;
    for (qsizetype i = result.ErrCount() - 1; i >= 0; --i) {
        if (const ZemResErr &entry = result.ErrAt(i); entry.getErr() != 0)
            return Refusal(entry.getErrMsg(), entry.getErr());
    }
    return Refusal(result.ErrAt(result.ErrCount() - 1).getErrMsg());
}

void ScriptAnswer::Give(ScriptCmd *cmd, ScriptCmdReply *reply) const
{
    cmd->setHandled(true);
    reply->setReply(text);
    if (Failed()) {
        reply->setErrCode(code);
        reply->setErrMsg(message);
    } else if (!message.isEmpty() && reply->getErrCode() == 0) {
        reply->setErrMsg(message);
    }
}

std::optional<bool> ScriptFlag(const QString &word)
{
    if (word != "true" && word != "false")
        return {};
    return word == "true";
}

QStringList ScriptWords(const QString &arguments) { return arguments.split(' ', Qt::SkipEmptyParts); }

QString Unquoted(const QString &word)
{
    const bool quoted = word.size() >= 2 && word.startsWith('"') && word.endsWith('"');
    return quoted ? word.sliced(1, word.size() - 2) : word;
}

ScriptAnswer RequireProject()
{
    if (!AppVolatileSettings::GetInstance()->Value(VolatileKeys::ProjectName).isEmpty())
        return {};
    return ScriptAnswer::Refusal("No project defined.\n"
                                 "Please create a project with command:\n"
                                 "   execute project.new <project_type> <project_name> <destination_folder>\n"
                                 "or load a project with command:\n"
                                 "   execute project.open <project_file>\n");
}

ScriptAnswer RequireDebugCore()
{
    if (AppVolatileSettings::GetInstance()->Value(VolatileKeys::IpValidId))
        return {};
    return ScriptAnswer::Refusal("Zembrel IP is not connected.");
}

static bool BeginsWithLevels(const QString &context, const QString &levels)
{
    return context.startsWith(levels) && (context.size() == levels.size() || context[levels.size()] == '.');
}

void PanelScriptHandler::Handle(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    if (!contextWord.isEmpty() && !BeginsWithLevels(cmd->CurrentContext(), contextWord))
        return;
    if (const ScriptAnswer refusal = Precondition(); refusal.Failed())
        return refusal.Give(cmd, reply);
    const int steps = contextWord.isEmpty() ? 0 : int(contextWord.count('.')) + 1;
    if (cmd->ContextDown(steps) != 0)
        return;

    const QString context = cmd->CurrentContext();
    const auto entry = std::ranges::find_if(entries, [&](const Entry &entry) {
        return (entry.verb.isEmpty() || entry.verb == cmd->getName()) &&
               BeginsWithLevels(context, entry.name);
    });
    if (entry != entries.end())
        entry->command(*cmd).Give(cmd, reply);
    else
        PassOn(cmd, reply);
    cmd->ContextUp(steps);
}

void PanelScriptHandler::Get(const QString &name, Getter get)
{
    Add("get_property", name, [get](const ScriptCmd &) { return get(); });
}

void PanelScriptHandler::Set(const QString &name, Action set)
{
    Add("set_property", name, [set](const ScriptCmd &cmd) { return set(cmd.getArguments()); });
}

void PanelScriptHandler::Execute(const QString &name, Action execute)
{
    Add("execute", name, [execute](const ScriptCmd &cmd) { return execute(cmd.getArguments()); });
}

void PanelScriptHandler::Add(const QString &verb, const QString &name, Command command)
{
    entries.push_back({verb, name, std::move(command)});
}
