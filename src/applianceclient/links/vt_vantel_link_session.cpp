// The sessions that the link takes, with their capture channels and projects.

#include "applianceclient/links/vt_vantel_link.h"
#include "applianceclient/records/vt_cfg.h"
#include "applianceclient/records/vt_user_accounts.h"

namespace
{

constexpr qsizetype largestInlineProject = 2 << 20;

} // namespace

QList<unsigned> VtVantelLink::getSessions() const
{
    const std::lock_guard lock(mutex);
    QList<unsigned> uuids;
    for (const Session &session : sessions)
        uuids += session.uuid;
    return uuids;
}

VtVantelLink::Channel VtVantelLink::CaptureOf(unsigned sessionUuid) const
{
    const std::lock_guard lock(mutex);
    const auto session = std::ranges::find(sessions, sessionUuid, &Session::uuid);
    return session == sessions.end() ? nullptr : session->capture;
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
    CloseCapture(sessionUuid);
    const std::lock_guard lock(mutex);
    sessions.removeIf([=](const Session &session) { return session.uuid == sessionUuid; });
    sessions.prepend({sessionUuid, port, channel});
    capture = channel;
    return result;
}

ZemRes VtVantelLink::DisconnectSession(const QString &userName, unsigned sessionUuid, bool force,
                                       bool closeClient)
{
    const unsigned port = CloseCapture(sessionUuid).value_or(cfg->getServerCapturePortNr());
    const ZemRes result = Control()->DisconnectSession(sessionUuid, userName, port, force, closeClient);
    if (!result.HasError()) {
        const std::lock_guard lock(mutex);
        sessions.removeIf([=](const Session &session) { return session.uuid == sessionUuid; });
    }
    return result;
}

std::optional<unsigned> VtVantelLink::CloseCapture(unsigned sessionUuid)
{
    const std::lock_guard lock(mutex);
    const auto session = std::ranges::find(sessions, sessionUuid, &Session::uuid);
    if (session == sessions.end())
        return {};
    if (const Channel channel = std::exchange(session->capture, {})) {
        channel->Stop();
        if (capture == channel) // registers of another session are none of the caller's
            capture.reset();
    }
    return session->capturePort;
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

ZemRes VtVantelLink::CloseProjectFile(unsigned sessionUuid, unsigned logicalUnitUuid)
{
    const Channel channel = CaptureOf(sessionUuid);
    return channel ? channel->CloseProjectFile(logicalUnitUuid) : ZemRes();
}
