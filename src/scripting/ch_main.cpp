#include "scripting/ch_main.h"

#include "foundation/hand_over.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/work_for.h"
#include "scripting/register_access.h"

void chMain::Handle(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    ScriptCmdReply::setDialogMessage({});
    if (HandleRootCommand(cmd, reply))
        return;
    if (!storedContext.isEmpty() && cmd->LocalContext() != "project" && cmd->LocalContext() != "ruvir")
        cmd->SetContext(storedContext + '.' + cmd->FullContext());
    if (cmd->getName() != "get_property")
        emit WorksWith(cmd->LocalContext());
    ScriptCmdHandler::Handle(cmd, reply);
    if (!cmd->getHandled()) {
        reply->setErrCode(-1);
        reply->setErrMsg(QString("Unknown context \"%1\"").arg(cmd->FullContext()));
    }
}

bool chMain::HandleRootCommand(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    static const QStringList names = {"context", "show_dialogs", "ip_link_up", "show_gui"};
    const QString name = cmd->CurrentContext();
    // Below a stored context, "close" means what that context has of that name.
    if (!names.contains(name) && !IsRegisterAccess(name) && (name != "close" || !storedContext.isEmpty()))
        return false;

    const bool executes = cmd->getName() == "execute";
    const bool sets = cmd->getName() == "set_property";
    const bool gets = cmd->getName() == "get_property";
    const QString text = cmd->Text();
    ScriptAnswer answer;
    if (name == "close" && executes) {
        emit CloseApp();
        answer = "Closing...";
    } else if (name == "context" && (sets || gets)) {
        if (sets)
            storedContext = text;
        answer = storedContext;
    } else if (name == "show_dialogs" && (sets || gets)) {
        if (sets)
            WorkFor::SetBoxes(text == "true");
        answer = ScriptAnswer::Flag(WorkFor::HasBoxes());
    } else if (name == "ip_link_up" && executes) {
        answer = ScriptAnswer::Flag(AppVolatileSettings::GetInstance()->Value(VolatileKeys::IpConnected));
    } else if (name == "show_gui" && sets) {
        answer = HandleShowGui(text);
    } else if (IsRegisterAccess(name) && executes) {
        answer = AccessRegister(vantelIntf, name, cmd->Words());
    } else {
        UnsupportedCmdForContext(cmd, reply);
        return true;
    }
    answer.Give(cmd, reply);
    return true;
}

ScriptAnswer chMain::HandleShowGui(const QString &word)
{
    if (word.isEmpty() || word.contains(' '))
        return ScriptAnswer::Refusal("This command takes exactly 1 boolean argument: true or false.");
    const bool show = word == "true";
    emit ShowGui(show);
    return QString("%1 the GUI.").arg(show ? "Enabled" : "Disabled");
}

bool chMain::RunInTurn(Issuer issuer, const std::function<void()> &work)
{
    std::unique_lock lock(turnMutex);
    const quint64 ticket = nextTicket++;
    turnChanged.wait(lock, [&] { return closing || servedTicket == ticket; });
    if (closing)
        return false;
    lock.unlock();

    bool ran = false;
    RunInGuiThread([&] {
        if (closing)
            return;
        const QString found = storedContext;
        turnUnderWay = true;
        const WorkFor script(WorkFor::Script);
        work();
        turnUnderWay = false;
        if (issuer == Automation && consoleLineRuns)
            storedContext = found;
        ran = true;
    });

    lock.lock();
    ++servedTicket;
    turnChanged.notify_all();
    return ran;
}

void chMain::setConsoleLineRuns(bool runs)
{
    consoleLineRuns = runs;
    if (runs)
        emit ConsoleLineBegins();
    else if (!closing)
        emit ConsoleLineEnded();
}

void chMain::Close()
{
    {
        const std::lock_guard lock(turnMutex);
        closing = true;
    }
    turnChanged.notify_all();
    emit Closing();
}
