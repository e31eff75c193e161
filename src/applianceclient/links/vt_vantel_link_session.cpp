// The session that the link takes, with its capture channel and its project.

#include "applianceclient/links/vt_vantel_link.h"
#include "applianceclient/records/vt_cfg.h"
#include "applianceclient/records/vt_user_accounts.h"

namespace
{

constexpr qsizetype largestInlineProject = 2 << 20;

} // namespace

std::optional<unsigned> VtVantelLink::getTakenSession() const
{
    const std::lock_guard lock(mutex);
    return takenSession;
}

bool VtVantelLink::HasCaptureChannel() const
{
    const std::lock_guard lock(mutex);
    return bool(capture);
}

ZemRes VtVantelLink::ConnectSession(const QString &userName, unsigned sessionUuid, const QString &clientName,
                                    const QUuid &clientUuid, unsigned irqPort, QString &targetFolder)
{
    return OpenSession(Control()->ConnectSession(sessionUuid, userName, true, false, clientName, clientUuid,
                                                 irqPort, targetFolder),
                       userName, sessionUuid);
}

ZemRes VtVantelLink::ReconnectSession(const QString &userName, unsigned sessionUuid,
                                      const QString &clientName, const QUuid &clientUuid, unsigned irqPort,
                                      QString &targetFolder)
{
    return OpenSession(Control()->ConnectSession(sessionUuid, userName, false, true, clientName, clientUuid,
                                                 irqPort, targetFolder),
                       userName, sessionUuid);
}

ZemRes VtVantelLink::OpenSession(const ZemResV<unsigned> &capturePort, const QString &userName,
                                 unsigned sessionUuid)
{
    if (capturePort.HasError())
        return capturePort;
    const unsigned port = capturePort.getValue();
    cfg->setServerCapturePortNr(port);

    const Channel channel = NewChannel();
    ZemRes result = channel->Start(Address(), port);
    if (result.HasError())
        return result += Control()->DisconnectSession(sessionUuid, userName, port, false, false);

    StoreLogin(Login());
    StopGrpcCaptureClient();
    const std::lock_guard lock(mutex);
    capture = channel;
    takenSession = sessionUuid;
    return result;
}

ZemRes VtVantelLink::DisconnectSession(const QString &userName, unsigned sessionUuid, bool force,
                                       bool closeClient)
{
    const bool own = getTakenSession() == sessionUuid;
    if (own)
        StopGrpcCaptureClient();
    const ZemRes result = Control()->DisconnectSession(sessionUuid, userName, cfg->getServerCapturePortNr(),
                                                       force, closeClient);
    if (own && !result.HasError()) {
        const std::lock_guard lock(mutex);
        takenSession.reset();
    }
    return result;
}

ZemRes VtVantelLink::DisconnectFormerSession(unsigned sessionUuid, unsigned capturePort)
{
    return Control()->DisconnectSession(sessionUuid, getUserName(), capturePort, false, false);
}

void VtVantelLink::StopGrpcCaptureClient()
{
    const std::lock_guard lock(mutex);
    if (capture)
        capture->Stop();
    capture.reset();
}

ZemRes VtVantelLink::SendProjectFile(ProjectFileTransfer project)
{
    const Channel channel = Capture();
    ZemRes result;
    if (project.content.size() > largestInlineProject)
        result += channel->StreamProjectFile(project.sessionUuid, project.logicalUnitUuid, project.fileName,
                                             std::exchange(project.content, {}));
    return result.HasError() ? result : result += channel->SendProjectFile(project);
}

ZemRes VtVantelLink::CloseProjectFile(unsigned logicalUnitUuid)
{
    std::unique_lock lock(mutex);
    const Channel channel = capture;
    lock.unlock();
    return channel ? channel->CloseProjectFile(logicalUnitUuid) : ZemRes();
}
