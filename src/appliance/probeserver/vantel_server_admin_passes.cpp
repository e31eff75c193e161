#include "appliance/connection/link_commands.h"
#include "appliance/issue_cmd.h"
#include "appliance/probeserver/local_server.h"
#include "appliance/probeserver/vantel_server_admin.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/discovery/discovery_probes.h"
#include "applianceclient/vantel_client.h"
#include "config/dbg_cfg_ini.h"
#include "foundation/results/return_messages.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/system/probe_server.h"
#include "foundation/system/process_lookup.h"
#include "foundation/work_for.h"
#include "foundation/work_stop.h"

#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QTimer>

using namespace std::chrono_literals;

/// Only an event that came after the user was told of the last failure is a new attempt.
void VantelServerAdmin::Advance(int failuresKnown)
{
    FollowLink();
    if (failuresKnown != failures)
        return;
    for (bool stepped = true; stepped && !ending.IsDone();) {
        switch (state) {
        case NoServer:
            stepped = StartServer();
            break;
        case ServerOnline:
            stepped = LogIn();
            break;
        case LoggedIn:
            stepped = FindProbe();
            break;
        case ProbeFound:
            stepped = ProjectWaits() && TakeSession(false);
            break;
        case SessionHeld:
            if (ProjectWaits())
                SendProject();
            return;
        }
    }
}

void VantelServerAdmin::ComeBackLater()
{
    if (project.pause != 0s)
        QMetaObject::invokeMethod(this, [this, pause = project.pause] { comingBack.start(pause); });
}

/// Asking one address of this machine costs nothing, so a server that others start is noticed soon. Each
/// attempt that fails doubles the pause; after an hour of them it rests.
void VantelServerAdmin::ComeBack()
{
    if (!ProjectWaits() || project.pause == 0s || state != NoServer)
        return;
    if (startedServer || VtTcpDiscovery::Run(QHostAddress(ProbeServer::Address()), WorkStop())) {
        Advance(failures);
        if (state != NoServer)
            return;
        project.pause = project.pause < 30min ? 2 * project.pause : 0s;
    }
    ComeBackLater();
}

bool VantelServerAdmin::StartServer()
{
    password = LocalServer::Password();
    if (password.isEmpty()) {
        emit Log(tr("Failed to write the file \"%1\".").arg(ProbeServer::AccountsFile()), ZemLog::Error,
                 false);
        Fail(MessageCode::VantelUserNotConnected);
        return false;
    }

    // A process of that name may serve another address, or be something else.
    const QDeadlineTimer limit(10s);
    bool online = ProcessUtils::ProcessIdFromName(ProbeServer::programName) != 0 && Discovered();
    if (!online && !ending.IsDone() && LocalServer::Start()) {
        startedServer = true;
        while (!online && !limit.hasExpired() && !WorkStop().stop_requested() && !ending.WaitFor(25ms))
            online = Discovered();
    }
    if (online)
        Enter(ServerOnline);
    else
        Fail(MessageCode::VantelServerOffline);
    return online;
}

bool VantelServerAdmin::Discovered()
{
    LocalServer::MakeDefaultVantelClientCfg(*client.getVtCfg());
    client.DiscoverServers(false, false);
    link = LocalServer::Link(*client.getVtCfg()); // the discovery may have replaced it
    return link && link->getCfgNic()->getOnline() && link->getCfgNic()->getAccessible();
}

bool VantelServerAdmin::LogIn()
{
    link->setUserName(LocalServer::userName);
    link->setPassword(password);
    if (RunCmd(client.Emitter(),
               LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setConnectUser))
            .HasError()) {
        project.pause = 0s; // it would refuse again, each time with a box
        if (!startedServer)
            emit Log(tr("The probe server at %1 may be that of another account. To have your own, set the "
                        "variable %2 to another address of this machine, such as 127.0.0.2, and start the "
                        "program again.")
                         .arg(ProbeServer::Address(), ProbeServer::addressVariable),
                     ZemLog::Warning, false);
        Fail(MessageCode::VantelUserNotConnected, true);
        return false;
    }
    Enter(LoggedIn);
    if (DbgCfgIni().IsOn(DbgCfgIni::DisableKeepAlive))
        return true;
    if (!Answered(client.KeepAlive(link, KeepAliveKind::Start)))
        return false;
    supervised = link;
    return true;
}

namespace
{
struct ProbeState {
    ZemRes Read(VantelClient &client, VtCfgLink *link)
    {
        return client.GetUsbRuvirState(link, connected, inUse, name, vendorId, productId);
    }

    bool connected = false;
    bool inUse = false;
    QString name;
    quint32 vendorId = 0;
    quint32 productId = 0;
};
} // namespace

bool VantelServerAdmin::FindProbe()
{
    ProbeState probe;
    if (!Answered(probe.Read(client, link)))
        return false;
    emit UsbRuvirState(probe.connected, probe.inUse, probe.name, probe.vendorId, probe.productId);
    if (!probe.connected)
        return false;

    QString serialNumber;
    quint32 revision = 0;
    quint32 build = 0;
    bool factory = false;
    bool golden = false;
    ZemRes result = client.GetUsbRuvirInfo(link, serialNumber, revision, build, factory, golden);
    ReportErrors(result, [this](auto... line) { emit Log(line...); });
    if (!result.HasError())
        emit Log(tr("Probe with serial number %1 runs its %2 firmware %3.%4 (revision 0x%5, build 0x%6).")
                     .arg(serialNumber, factory  ? "factory"
                                        : golden ? "golden"
                                                 : "application")
                     .arg(revision >> 8 & 0xff)
                     .arg(revision & 0xff)
                     .arg(revision, 4, 16, QChar('0'))
                     .arg(build, 4, 16, QChar('0')),
                 ZemLog::Info, false);
    Enter(ProbeFound);
    return true;
}

bool VantelServerAdmin::TakeSession(bool forIbert)
{
    if (!link->getSessionConnected()) { // a script may have taken it
        ProbeState probe;
        if (!Answered(probe.Read(client, link)))
            return false;
        if (probe.inUse) {
            // Worth no box, but a script that waits for the probe can't see the log.
            emit Log(tr("The probe is in use by another program."), ZemLog::Warning, !WorkFor::CanAsk());
            return false;
        }
        const VtCfgSession *const session = link->getCfgVantel()->SessionByIndex(0);
        if (!session) {
            emit Log(ReturnMessages::GetInstance()->LongMsg(MessageCode::NoVantelSessions), ZemLog::Error,
                     true);
            return false;
        }
        auto *take = new VtCmdSessionConnection;
        take->setCfgLink(link);
        take->setUuid(session->getUuid());
        take->setConnect(!forIbert);
        take->setConnectForIbert(forIbert);
        if (RunCmd(client.Emitter(), take).HasError())
            return false;
    }
    Enter(SessionHeld);
    return true;
}

void VantelServerAdmin::SendProject()
{
    project.sent = true;
    RunInGuiThread([this] {
        if (project.number == currentProject) // it may have been closed on the way
            WhileMachineWaits([this] { emit SendProjectFile(project.path); });
    });
}

void VantelServerAdmin::LeaveSession(bool closeProject)
{
    if (state < LoggedIn || !link->getSessionConnected())
        return FollowLink();

    VtCfgVantel *const vantel = link->getCfgVantel();
    const VtCfgSession *const session = vantel->SessionByUuid(link->getSessionId());
    VtCfgLogicalUnit *const unit = session ? session->LogicalUnitByIndex(0) : nullptr;
    if (closeProject && unit && !unit->getProjectFileContent().isEmpty()) {
        ZemRes closed = client.CloseProjectFile(vantel, session, unit->getUuid());
        ReportErrors(closed, [this](const QString &text, auto type, bool) { emit Log(text, type, false); });
    }
    if (unit)
        unit->setProjectFileContent({});

    auto *leave = new VtCmdSessionConnection;
    leave->setCfgLink(link);
    leave->setUuid(link->getSessionId());
    leave->setDisconnect(true);
    const bool left = !RunCmd(client.Emitter(), leave).HasError();
    Enter(std::min(state.load(), ProbeFound), closeProject);
    if (!left)
        LogOut(); // that frees the session too
}

/// Notices what others have ended.
void VantelServerAdmin::FollowLink()
{
    if (state >= LoggedIn && !link->getVantelConnected())
        Enter(NoServer);
    else if (state == SessionHeld && !link->getSessionConnected())
        Enter(ProbeFound);
}

/// A server that fails a plain question is lost, unless the user has cut the question off.
bool VantelServerAdmin::Answered(const ZemRes &result)
{
    if (!result.HasError())
        return true;
    if (state < LoggedIn || WorkStop().stop_requested())
        return false;
    RunCmd(client.Emitter(),
           LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setMsgStreamFailure));
    Fail(MessageCode::VantelServerOffline);
    return false;
}

void VantelServerAdmin::LogOut()
{
    if (state < LoggedIn)
        return;
    if (supervised.exchange(nullptr))
        client.KeepAlive(link, KeepAliveKind::Stop);
    RunCmd(client.Emitter(),
           LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setDisconnectUser));
    Enter(NoServer);
}

/// It is worth a box when a project waits for the probe, and the client hasn't shown one. Of a server that
/// was lost the log tells already, and one attempt to come back tells for all.
void VantelServerAdmin::Fail(int code, bool toldAlready)
{
    Enter(NoServer);
    ++failures;
    const bool isNews = !WorkStop().stop_requested() && !project.sent && project.pause <= firstPause;
    const auto tell = [this, code, toldAlready, isNews] {
        ++failuresTold;
        if (ending.IsDone() || !isNews)
            return;
        if (code == MessageCode::VantelServerOffline)
            emit Log(tr("No answer from \"%1\".").arg(LocalServer::Program()), ZemLog::Error, false);
        emit Log(ReturnMessages::GetInstance()->LongMsg(code), ZemLog::Error, projectOpen && !toldAlready);
    };
    // The project of the command line may still be loading. It would try again, and bring the same news.
    QMetaObject::invokeMethod(this, [this, tell] {
        auto *later = new QTimer(this);
        later->callOnTimeout(this, [later, tell] {
            later->setInterval(100ms);
            if (QGuiApplication::overrideCursor()) // the wait cursor of a slow loading
                return;
            later->stop();
            later->deleteLater();
            tell();
        });
        later->start(projectOpen ? 0s : 2s);
    });
}

void VantelServerAdmin::Enter(State next, bool closeProject)
{
    const State before = state.exchange(next);
    if ((before == SessionHeld) != (next == SessionHeld)) {
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::RuvirUsed, next == SessionHeld);
        emit UsbRuvirUsed(next == SessionHeld, closeProject);
    }
    if (next == NoServer) {
        supervised = nullptr;
        if (before >= ProbeFound) // the probe is out of reach
            emit UsbRuvirState(false, false, {}, 0, 0);
    }
}
