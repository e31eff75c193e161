#include "appliance/probeserver/vantel_server_admin.h"

#include "appliance/issue_cmd.h"
#include "applianceclient/vantel_client.h"
#include "foundation/work_stop.h"

VantelServerAdmin::VantelServerAdmin(VantelClient &client) : client(client)
{
    thread.setObjectName("VantelServerAdmin");
    machine.moveToThread(&thread);
    thread.start();

    // Scripts, other programs and the server itself can end the login and the session.
    connect(
        &client, &VantelClient::VantelConnected, &machine, [this] { FollowLink(); }, Qt::QueuedConnection);
    connect(
        &client, &VantelClient::SessionConnected, &machine, [this] { FollowLink(); }, Qt::QueuedConnection);

    connect(
        &client, &VantelClient::VantelLost, &machine,
        [this](const VtCfgLink *lost) {
            if (lost != link)
                return;
            project.WaitAgain();
            ComeBackLater();
        },
        Qt::QueuedConnection);
    comingBack.setSingleShot(true);
    comingBack.callOnTimeout(this, [this] { Post([this] { ComeBack(); }); });

    heartbeats = std::thread([this] {
        while (!ending.WaitFor(std::chrono::seconds(10)))
            SendHeartbeat();
    });

    // From the event loop: the window has made its connections by then.
    QTimer::singleShot(0, this, [this] { Post([this] { Advance(0); }); });
}

VantelServerAdmin::~VantelServerAdmin()
{
    ProgramEnds();
    ++currentProject;
    Post(
        [this] {
            LeaveSession(true);
            LogOut();
        },
        true);
    heartbeats.join();
    thread.quit();
    thread.wait();
}

void VantelServerAdmin::Post(const std::function<void()> &pass, bool wait)
{
    const HandOver over;
    QMetaObject::invokeMethod(&machine, [this, pass, over, stop = givingUp.get_token()] {
        DoStoppable(stop, pass);
        // Through the GUI thread's queue, behind the signals of the pass.
        QMetaObject::invokeMethod(this, [over] { over.MarkDone(); });
    });
    if (!wait || waitsForWindow > 0)
        return;
    if (ending.IsDone()) // a farewell is short
        over.Wait();
    else if (!WaitForAppliance(tr("the probe server"), over, givingUp))
        givingUp = {}; // for later passes
}

void VantelServerAdmin::WhileMachineWaits(const std::function<void()> &work)
{
    ++waitsForWindow;
    work();
    --waitsForWindow;
}

void VantelServerAdmin::ProjectFileLoaded(const QString &path, bool atOnce)
{
    if (path.isEmpty())
        return;
    projectOpen = true;
    Post(
        [this, loaded = Project{path, ++currentProject}, known = failuresTold] {
            project = loaded;
            Advance(known);
        },
        atOnce);
}

void VantelServerAdmin::GiveUpProbe(bool closeProject)
{
    projectOpen = false;
    ++currentProject;
    Post([this, closeProject] { LeaveSession(closeProject); }, IsRuvirUsed());
}

void VantelServerAdmin::UsbRuvirEvent(bool attached, bool detached)
{
    Post([this, attached, detached] {
        if (detached && state >= ProbeFound) {
            LeaveSession(false);
            project.WaitAgain();
            Enter(std::min(state.load(), LoggedIn));
        }
        if (attached && state >= LoggedIn)
            Advance(failures);
    });
}

void VantelServerAdmin::StartIbert()
{
    Post([this] {
        if (state != SessionHeld)
            return;
        LeaveSession(false);
        if (state == ProbeFound && TakeSession(true))
            SendProject();
    });
}

void VantelServerAdmin::SendHeartbeat()
{
    VtCfgLink *beating = supervised;
    if (!beating)
        return;
    const ZemRes result = client.KeepAlive(beating, KeepAliveKind::HeartBeat);
    // Unless the link was logged out meanwhile. No further heartbeat follows.
    if (result.HasError() && supervised.compare_exchange_strong(beating, nullptr))
        Post([this, result] { Answered(result); });
}
