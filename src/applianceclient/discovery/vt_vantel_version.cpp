#include "applianceclient/discovery/vt_vantel_version.h"

#include "applianceclient/records/vt_cfg_nic.h"
#include "applianceclient/transport/grpc_call.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/app_version.h"
#include "foundation/widgets/job_wait.h"
#include "foundation/work_stop.h"

#include <DovGrpc.grpc.pb.h>
#include <QVersionNumber>

constexpr unsigned managementPort = 5000;

template <typename Reply>
using Question = grpc::Status (dovGrpc::DovGrpc::Stub::*)(grpc::ClientContext *, const dovGrpc::Empty &,
                                                          Reply *);

template <typename Reply>
static grpc::StatusCode Ask(const QHostAddress &address, Question<Reply> question, Reply &reply,
                            std::stop_token cancel)
{
    grpc::Status status;
    const bool waited = DoJob(QObject::tr("the Vantel at %1").arg(address.toString()), [&] {
        dovGrpc::DovGrpc::Stub stub(NewGrpcChannel(address, managementPort));
        grpc::ClientContext context;
        context.set_deadline(std::chrono::system_clock::now() + shortCallLimit);
        const std::stop_callback giveUp(cancel, [&] { context.TryCancel(); });
        const std::stop_callback onAbort(WorkStop(), [&] { context.TryCancel(); });
        status = (stub.*question)(&context, {}, &reply);
    });
    return waited ? status.error_code() : grpc::CANCELLED;
}

ZemRes VtVantelVersion::ReadVersion(const QHostAddress &address, QString &version, QString &build)
{
    dovGrpc::VersionReply reply;
    const grpc::StatusCode status = Ask(address, &dovGrpc::DovGrpc::Stub::Version, reply, cancel);
    if (status == grpc::UNIMPLEMENTED) {
        ZemRes result = ZemErrCodes::Failure(ZemErrCodes::VersionNotImplemented);
        result.AddErr(QString("Please update the Vantel to version %1, build %2.\n")
                          .arg(AppVersion())
                          .arg(appBuildNumber),
                      ZemResErr::Error, false);
        return result;
    }
    if (status == grpc::CANCELLED)
        return ZemErrCodes::GivenUp();
    if (status != grpc::OK)
        return ZemErrCodes::Failure(ZemErrCodes::VersionRead);
    version = QString::fromStdString(reply.version());
    build = QString::fromStdString(reply.build());
    return {};
}

ZemRes VtVantelVersion::GetVantelVersion(const QHostAddress &address, QString &version, QString &build)
{
    ZemRes result = ReadVersion(address, version, build);
    if (const QString problem = result.getErrMsgs(true); !problem.isEmpty())
        emit Log(problem, ZemLog::Error, !cancel.stop_requested());
    return result;
}

bool VtVantelVersion::MatchingVersion(const QString &version, const QString &build)
{
    if (MajorMinor(version) == MajorMinor(AppVersion()))
        return true;
    notMatchingMsg = QString("The selected Vantel version does not match the Vantel Client.\n"
                             "Detected Vantel version is %1, Client version is %2.\n\n")
                         .arg(version, AppVersion());
    if (QVersionNumber::fromString(version) < QVersionNumber::fromString(AppVersion()))
        notMatchingMsg += QString("Please update the Vantel software to version %1, build %2.")
                              .arg(AppVersion())
                              .arg(appBuildNumber);
    else
        notMatchingMsg +=
            QString("Please update the Vantel Client software to version %1, build %2.").arg(version, build);
    return false;
}

ZemResV<bool> VtVantelVersion::ValidVantel(const VtCfgLink *link)
{
    ZemResV<bool> result;
    QString version, build;
    result.AddErrs(GetVantelVersion(link->getCfgNic()->getAddress(), version, build));
    if (result.HasError())
        return result;
    result.setValue(MatchingVersion(version, build));
    if (!result.getValue())
        emit Log(notMatchingMsg, ZemLog::Error, true);
    return result;
}

ZemRes VtVantelInitState::GetInitState(const QHostAddress &address, bool &implemented, bool &timedOut,
                                       QString &message, bool &upAndRunning)
{
    dovGrpc::GetInitStateReply reply;
    const grpc::StatusCode status = Ask(address, &dovGrpc::DovGrpc::Stub::GetInitState, reply, cancel);
    timedOut = status == grpc::DEADLINE_EXCEEDED;
    implemented = !timedOut && status != grpc::UNIMPLEMENTED;
    if (status == grpc::OK) {
        message = QString::fromStdString(reply.message());
        upAndRunning = reply.upandrunning();
    } else if (!implemented || status == grpc::UNAVAILABLE) {
        message = "?";
        upAndRunning = status == grpc::UNIMPLEMENTED; // an old appliance answers only once it is up
    } else {
        return ZemErrCodes::Failure(ZemErrCodes::Network);
    }
    return {};
}
