#pragma once

#include "foundation/hand_over.h"
#include "foundation/logging/zem_log.h"

#include <atomic>
#include <QThread>
#include <QTimer>
#include <stop_token>
#include <thread>

class VantelClient;
class VtCfgLink;

/// The state machine that starts the local probe server, logs in, and gives the open project the probe.
///
/// It is called in the GUI thread. Each event gets a pass on the machine's own thread, in the order of the
/// events; a pass goes as far as it can. After a failure it rests until the next project. But a server that
/// had the project and was lost gets it again: the own one is started anew, for another one it waits.
///
/// vantel_server_admin.cpp takes the events, vantel_server_admin_passes.cpp is what runs on that thread.
class VantelServerAdmin : public QObject
{
    Q_OBJECT

public:
    explicit VantelServerAdmin(VantelClient &client);
    ~VantelServerAdmin() override;

    /// With atOnce it returns when the pass is over and its signals have been delivered.
    void ProjectFileLoaded(const QString &path, bool atOnce);
    /// Withdraws a waiting project and leaves the session. With a session it returns as with atOnce.
    void GiveUpProbe(bool closeProject);
    void UsbRuvirEvent(bool attached, bool detached);
    void StartIbert();
    bool IsRuvirUsed() const { return state == SessionHeld; }

    /// For what the window does while a pass may be waiting for it: meanwhile no call waits for a pass.
    void WhileMachineWaits(const std::function<void()> &work);
    /// From now on passes only take leave.
    void ProgramEnds() { ending.MarkDone(); }

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
    void UsbRuvirState(bool connected, bool inUse, const QString &name, unsigned vendorId,
                       unsigned productId);
    void UsbRuvirUsed(bool used, bool closeProject);
    /// Comes in the GUI thread. The pass goes on when the receivers have returned.
    void SendProjectFile(const QString &path);

private:
    enum State { NoServer, ServerOnline, LoggedIn, ProbeFound, SessionHeld };

    static constexpr std::chrono::seconds firstPause{2};

    /// One that the probe had gets it again.
    struct Project {
        QString path;
        int number = -1; // it has been withdrawn unless this is the current one
        bool sent = false;
        std::chrono::seconds pause{0}; // before the next attempt, should the server be lost

        void WaitAgain()
        {
            if (std::exchange(sent, false))
                pause = firstPause;
        }
    };

    void Post(const std::function<void()> &pass, bool wait = false);
    void SendHeartbeat();

    // On the machine's thread. A step tells whether it reached the next state.
    void Advance(int failuresKnown);
    void ComeBack();
    void ComeBackLater();
    bool StartServer();
    bool Discovered();
    bool LogIn();
    bool FindProbe();
    bool TakeSession(bool forIbert);
    bool ProjectWaits() const { return project.number == currentProject && !project.sent; }
    void SendProject();
    void LeaveSession(bool closeProject);
    void FollowLink();
    bool Answered(const ZemRes &result);
    void LogOut();
    void Fail(int code, bool toldAlready = false);
    void Enter(State next, bool closeProject = false);

    VantelClient &client;
    const HandOver ending;

    // The GUI thread's.
    bool projectOpen = false;
    int failuresTold = 0;
    int waitsForWindow = 0;
    QTimer comingBack;
    std::stop_source givingUp; // ends the calls of all passes so far

    // One thread writes each, both read.
    std::atomic<int> currentProject = 0;
    std::atomic<State> state = NoServer;
    std::atomic<VtCfgLink *> supervised = nullptr; // whose heartbeats the server expects

    // The machine's.
    VtCfgLink *link = nullptr;
    QByteArray password;
    bool startedServer = false; // once; else somebody else has, and will again
    Project project;
    int failures = 0;

    std::thread heartbeats; // they can't wait for a long pass, nor for a script that holds the GUI thread
    QThread thread;
    QObject machine; // lives in the thread
};
