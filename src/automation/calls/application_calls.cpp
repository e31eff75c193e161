// The window, the project, and the connections to appliance, session and debug core.

#include "automation/calls/calls.h"
#include "scripting/sce_transfer_project_file.h"

namespace Calls
{

static constexpr char debugCoreContext[] = "vantel.session.ip";

void HandleErrors(const ScriptCall &call, Success &success)
{
    success.set_success(!call.Failed());
    success.set_errcode(call.getReply().getErrCode());
    success.set_errmsg(call.getReply().getErrMsg().toStdString());
}

/// Executes the first action that is asked for. With none the reply stays empty.
static void ExecuteFirst(ScriptCall &call, const QString &context,
                         std::initializer_list<std::pair<bool, const char *>> actions,
                         const QStringList &words, Success &reply)
{
    for (const auto &[asked, action] : actions) {
        if (!asked)
            continue;
        call.SelectContext(context);
        call.Execute(action, words);
        return HandleErrors(call, reply);
    }
}

void ShowGui(ScriptCall &call, const Empty &, Empty &)
{
    call.SelectContext({});
    call.SetFlag("show_gui", true);
}

void HideGui(ScriptCall &call, const Empty &, Empty &)
{
    call.SelectContext({});
    call.SetFlag("show_gui", false);
}

void ProjectFileSend(Dispatch &dispatch, const RequestStream<ProjectFileSendRequest> &stream,
                     ProjectFileSendReply &reply)
{
    SceTransferProjectFile file;
    for (ProjectFileSendRequest request; stream.Read(request);) {
        if (request.startoffile())
            file.setFileName(Text(request.filename()));
        file.Add(request.data());
    }
    dispatch.Run([&](ScriptCall &call) {
        if (stream.IsCancelled())
            return; // half a file
        call.SelectContext("project");
        call.Execute("transfer", {}, &file);
        HandleErrors(call, *reply.mutable_success());
    });
    reply.set_filename(file.getFileName().toStdString());
}

void ProjectFile(ScriptCall &call, const ProjectFileAction &request, Success &reply)
{
    ExecuteFirst(call, "project",
                 {{request.open(), "open"},
                  {request.save(), request.filename().empty() ? "save" : "save_as"},
                  {request.close(), "close"}},
                 {Text(request.filename())}, reply);
}

void VantelConnection(ScriptCall &call, const VantelConnectionRequest &request, Success &reply)
{
    ExecuteFirst(call, "vantel", {{request.connect(), "connect"}, {request.disconnect(), "disconnect"}},
                 {Text(request.ipaddress()), Text(request.username()), Text(request.userpassword())}, reply);
}

void SessionConnection(ScriptCall &call, const SessionConnectionRequest &request, Success &reply)
{
    QStringList words = {QString::number(request.uuid())};
    if (request.closeclient())
        words += "closeClient";
    ExecuteFirst(call, "vantel.session",
                 {{request.connect(), "connect"},
                  {request.disconnect(), "disconnect"},
                  {request.reconnect(), "reconnect"}},
                 words, reply);
}

void IpConnection(ScriptCall &call, const IpConnectionRequest &request, Success &reply)
{
    ExecuteFirst(call, debugCoreContext,
                 {{request.connect(), "connect"}, {request.disconnect(), "disconnect"}}, {}, reply);
}

void IpLinkUp(ScriptCall &call, const Empty &, LinkUp &reply)
{
    call.SelectContext(debugCoreContext);
    reply.set_up(call.Execute("up") == "up");
}

void IpValid(ScriptCall &call, const Empty &, IpValidReply &reply)
{
    call.SelectContext(debugCoreContext);
    reply.set_valid(call.Execute("valid") == "true");
}

} // namespace Calls
