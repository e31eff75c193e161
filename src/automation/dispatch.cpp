#include "automation/dispatch.h"

#include "scripting/ch_main.h"

void Dispatch::Run(const std::function<void(ScriptCall &)> &steps)
{
    ScriptCall call(*this);
    if (root.RunInTurn(chMain::Automation, [&] { steps(call); }))
        return;
    // The root may hear of the end first, and no command may run in this thread.
    closing.request_stop();
    steps(call);
}

void Dispatch::Close()
{
    closing.request_stop();
    root.Close();
}

void ScriptCall::SelectContext(const QString &context)
{
    if (!Failed())
        Set("context", context);
}

QString ScriptCall::Execute(const QString &name, const QStringList &words, ScriptCmdExtension *extension)
{
    ScriptCmd cmd("execute", name, words);
    cmd.setScriptCmdExtension(extension);
    return Handle(cmd);
}

void ScriptCall::Refuse(int code, const QString &message)
{
    if (RefusedAsClosing())
        return;
    reply.setErrCode(code);
    reply.setErrMsg(message);
}

QString ScriptCall::Handle(ScriptCmd cmd)
{
    if (RefusedAsClosing())
        return {};
    reply.setReply({}); // a handler with nothing to say leaves the former text
    dispatch.root.Handle(&cmd, &reply);
    return Failed() ? QString() : reply.getReply();
}

bool ScriptCall::RefusedAsClosing()
{
    if (!dispatch.closing.stop_requested())
        return false;
    reply.setErrCode(-1);
    reply.setErrMsg(chMain::closingMessage);
    return true;
}
