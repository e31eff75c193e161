#include "zpserver/files/accounts.h"
#include "zpserver/service/call.h"

#include "VdGrpc.pb.h"

#include <QCryptographicHash>

namespace
{

template <typename Reply>
bool Say(Call &call, const QString &line)
{
    Reply reply;
    reply.set_message(line.toStdString());
    return call.Write(reply);
}

ZemRes Ping(Call &call, const vdGrpc::PingRequest &request, vdGrpc::PingReply &reply)
{
    reply.set_pongid(request.pingid());
    reply.set_name(call.simulator.options.name.toStdString());
    reply.set_serialnumber(call.simulator.options.serial.toStdString());
    return {};
}

/// The login is checked, whether the request asks for that or not.
ZemRes Restart(Call &call, const vdGrpc::RestartRequest &request, vdGrpc::RestartReply &reply)
{
    Simulator &simulator = call.simulator;
    Accounts accounts(simulator.storage.getFolder());
    const QString user = Text(request.login().username());
    ZemRes allowed = accounts.Check(user, QByteArray::fromStdString(request.login().password()));
    if (!allowed.HasError())
        allowed = accounts.CheckAdministrator(user);
    if (allowed.HasError())
        return allowed;

    const QString what = request.shutdown() ? "Shutting down" : request.reboot() ? "Rebooting" : "Restarting";
    if (!Say<vdGrpc::RestartReply>(call, "Disconnecting all users.") ||
        !Say<vdGrpc::RestartReply>(call, QString("%1 %2.").arg(what, simulator.options.name)))
        return Refusal("The client is gone.");
    simulator.log.Add(QString("%1, as user %2 asked.").arg(what, user));
    simulator.DropClients();
    reply.set_message("Done.");
    if (request.shutdown())
        call.afterwards = [&simulator] {
            simulator.shutDown = true;
            simulator.wakeMainLoop();
        };
    return {};
}

ZemRes SystemUpdate(Call &call, const vdGrpc::SystemUpdateRequest &first, vdGrpc::SystemUpdateReply &reply)
{
    QCryptographicHash digest(QCryptographicHash::Sha256);
    qint64 size = 0;
    for (vdGrpc::SystemUpdateRequest piece = first;;) {
        digest.addData(QByteArrayView(piece.data()));
        size += qint64(piece.data().size());
        if (piece.last())
            break;
        if (!call.Read(piece))
            return Refusal("The update file broke off before its end.");
    }
    Say<vdGrpc::SystemUpdateReply>(
        call, QString("Received %1 bytes with SHA-256 %2.").arg(size).arg(QString(digest.result().toHex())));
    reply.set_message("Simulated update: nothing was installed.");
    return {};
}

} // namespace

Routes DirectorRoutes()
{
    return {
        {"Ping", Access::Director, Ping},
        {"Restart", Access::Director, Restart},
        {"SystemUpdate", Access::Director, SystemUpdate},
    };
}
