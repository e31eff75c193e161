#include "foundation/commands/panel_script_handler.h"

#include "foundation/commands/script_setters.h"
#include "foundation/settings/app_volatile_settings.h"

#include <algorithm>
#include <cmath>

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
    int code = 0;
    for (qsizetype i = result.ErrCount() - 1; i >= 0 && code == 0; --i)
        code = result.ErrAt(i).getErr();
    return Refusal(ReasonOf(result), code != 0 ? code : -1);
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

int KnownWord(const QString &word, const QStringList &known)
{
    const auto isWord = [&](const QString &other) { return other.compare(word, Qt::CaseInsensitive) == 0; };
    const auto found = std::ranges::find_if(known, isWord);
    return found == known.end() ? -1 : int(found - known.begin());
}

std::optional<bool> ScriptFlag(const QString &word)
{
    const int known = KnownWord(word, {"false", "true"});
    return known < 0 ? std::nullopt : std::optional(known == 1);
}

std::optional<qint64> ScriptNumber(const QString &word, qint64 least, qint64 most)
{
    bool isNumber = false;
    qint64 number = word.toLongLong(&isNumber, word.startsWith("0x") ? 16 : 10);
    if (!isNumber) {
        constexpr double exactUpTo = 9007199254740992; // 2 to the power of 53
        const double real = word.toDouble(&isNumber);
        isNumber = isNumber && std::abs(real) <= exactUpTo && real == std::floor(real);
        number = isNumber ? qint64(real) : 0;
    }
    return isNumber && number >= least && number <= most ? std::optional(number) : std::nullopt;
}

std::optional<int> ScriptInt(const QString &word, int least)
{
    const std::optional<qint64> number = ScriptNumber(word, least, std::numeric_limits<int>::max());
    return number ? std::optional(int(*number)) : std::nullopt;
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
    const AppVolatileSettings &status = *AppVolatileSettings::GetInstance();
    if (status.Value(VolatileKeys::IpValidId))
        return {};
    return ScriptAnswer::Refusal(
        WithReason("Zembrel IP is not connected.", status.Value(VolatileKeys::IpMismatch)));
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

void PanelScriptHandler::Set(const QString &name, Setter set)
{
    Add("set_property", name, [set](const ScriptCmd &cmd) { return set(cmd.getArguments()); });
}

void PanelScriptHandler::Execute(const QString &name, Command execute)
{
    Add("execute", name, std::move(execute));
}

void PanelScriptHandler::Add(const QString &verb, const QString &name, Command command)
{
    entries.push_back({verb, name, std::move(command)});
}
