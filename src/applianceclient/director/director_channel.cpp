#include "applianceclient/director/director_channel.h"

#include "applianceclient/transport/grpc_call.h"
#include "capturetypes/zem_err_codes.h"

#include <QIODevice>
#include <QRandomGenerator>
#include <VdGrpc.grpc.pb.h>

namespace
{

constexpr unsigned directorPort = 4999;
constexpr std::chrono::seconds pingLimit(1);
// Far beyond what the work takes: only for a director that has gone silent.
constexpr std::chrono::minutes restartLimit(3);
constexpr std::chrono::minutes updateLimit(60);
constexpr qint64 updatePieceSize = 1 << 20;

void ReportLine(const std::string &line, int type, const DirectorChannel::Report &report)
{
    const bool known = type >= ZemLog::Info && type < ZemLog::TypeCount; // it picks a colour from a table
    report(QString::fromStdString(line), known ? ZemLog::MessageType(type) : ZemLog::Info);
}

} // namespace

struct DirectorChannel::Service {
    std::unique_ptr<vdGrpc::VdGrpc::Stub> stub;
    RunningCalls calls;
    std::stop_token cancel;
    std::optional<std::stop_callback<std::function<void()>>> onCancel;

    /// Whether this side ended the call, which then says nothing about what the appliance did.
    bool GaveUp(const grpc::Status &status) const
    {
        return cancel.stop_requested() || status.error_code() == grpc::DEADLINE_EXCEEDED;
    }
};

DirectorChannel::DirectorChannel(const QHostAddress &address, std::stop_token cancel)
    : service(std::make_unique<Service>())
{
    service->stub = vdGrpc::VdGrpc::NewStub(NewGrpcChannel(address, directorPort));
    service->cancel = cancel;
    service->onCancel.emplace(cancel, [this] { service->calls.CancelAll(QDeadlineTimer(0)); });
}

DirectorChannel::~DirectorChannel() = default;

ZemRes DirectorChannel::Ping(QString *name, QString *serialNumber)
{
    vdGrpc::PingRequest request;
    request.set_pingid(QRandomGenerator::global()->generate());
    vdGrpc::PingReply reply;
    GrpcCall call(service->calls, pingLimit);
    if (!service->stub->Ping(&call, request, &reply).ok() || reply.pongid() != request.pingid())
        return ZemErrCodes::Failure(ZemErrCodes::Ping);
    if (name)
        *name = QString::fromStdString(reply.name());
    if (serialNumber)
        *serialNumber = QString::fromStdString(reply.serialnumber());
    return {};
}

ZemRes DirectorChannel::Restart(VtEmergencyRestart::RestartType type, int delay, const QString &userName,
                                const QByteArray &password, const Report &report)
{
    vdGrpc::RestartRequest request;
    request.set_restartserversw(type == VtEmergencyRestart::RestartSoftware);
    request.set_reboot(type == VtEmergencyRestart::Reboot);
    request.set_shutdown(!request.restartserversw() && !request.reboot());
    request.set_delay(delay);
    request.set_requireslogin(true);
    request.mutable_login()->set_username(userName.toStdString());
    request.mutable_login()->set_password(password.toStdString());

    GrpcCall call(service->calls, restartLimit);
    const auto replies = service->stub->Restart(&call, request);
    vdGrpc::RestartReply last;
    for (vdGrpc::RestartReply reply; replies->Read(&reply); last = reply)
        ReportLine(reply.message(), reply.messagetype(), report);
    if (service->GaveUp(replies->Finish()) && !last.done())
        return ZemErrCodes::Failure(ZemErrCodes::Network,
                                    QObject::tr("The Vantel didn't answer the request."));
    if (!last.done() || last.success())
        return {};

    const QString reason = QString::fromStdString(last.res().errormessage());
    if (last.res().errorcode() != 0)
        return ZemErrCodes::PlainFailure(last.res().errorcode(), reason);
    return ZemErrCodes::Failure(ZemErrCodes::Network,
                                reason.isEmpty() ? QObject::tr("The Vantel refused the request.") : reason);
}

ZemRes DirectorChannel::SystemUpdate(QIODevice &package, bool dryRun, const Report &report,
                                     const std::function<void()> &onSent)
{
    GrpcCall call(service->calls, updateLimit);
    std::optional<StallWatch> stalls(call);
    const auto stream = service->stub->SystemUpdate(&call);
    bool sent = true;
    for (qint64 left = package.size(); sent && left > 0; left -= updatePieceSize) {
        vdGrpc::SystemUpdateRequest request;
        request.set_start(package.pos() == 0);
        request.set_last(left <= updatePieceSize);
        request.set_dryrun(dryRun);
        const qint64 size = std::min(left, updatePieceSize);
        request.set_data(package.read(size).toStdString());
        if (qint64(request.data().size()) != size)
            call.TryCancel(); // the appliance mustn't take a part for the whole
        sent = qint64(request.data().size()) == size && stream->Write(request);
        stalls->NoteProgress();
    }
    stalls.reset(); // the installation may take its time
    if (sent) {
        onSent();
        stream->WritesDone();
    }

    // An appliance that broke the upload off may have said why.
    vdGrpc::SystemUpdateReply reply;
    while (!reply.done() && stream->Read(&reply))
        if (!reply.message().empty()) // as with a result that needs no words
            ReportLine(reply.message(), reply.messagetype(), report);
    call.TryCancel();
    const bool gaveUp = service->GaveUp(stream->Finish());
    if (!sent || (reply.done() ? !reply.success() : gaveUp))
        return ZemErrCodes::Failure(ZemErrCodes::SystemUpdate);
    if (!reply.done()) // it may be starting its new software
        report(QObject::tr("The Vantel ended the connection without a result."), ZemLog::Warning);
    return {};
}
