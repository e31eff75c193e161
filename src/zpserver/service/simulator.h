#pragma once

#include "zpserver/files/server_log.h"
#include "zpserver/files/storage.h"
#include "zpserver/options.h"
#include "zpserver/service/session.h"

#include <array>
#include <list>

/// One line on standard output, at once.
void Print(const QString &line);

/// All that the simulated probe server or appliance knows. Storage and log may be used by anybody; the rest
/// only with the mutex.
class Simulator
{
public:
    static constexpr char probeName[] = "Simulated Ruvir";

    Simulator(Options &options, const Storage &storage, Nic nic);

    /// The hardware behind the id of a logical unit; nothing for an unknown one.
    std::optional<dovGrpc::SessionInfo::LogicalUnit> BuiltInUnit(quint32 id) const;
    /// Null for an unknown id.
    Session *FindSession(quint32 id);
    /// Stops the session's captures and closes its port.
    void Free(Session &session);

    /// The session of a client that is lost waits for it, if this is an appliance.
    void EndLogin(Connection &connection, bool lost);
    void EndLateLogins();
    /// As after a restart: nobody is logged in, no session is in use.
    void DropClients();
    void MoveToNextNic();

    /// Carries out what the options ask after a change.
    void FollowOptions();
    dovGrpc::MsgStreamReply::IpInfo CoreInfo(quint32 unitId, const LogicalUnit::Project &project) const;

    std::mutex mutex;
    std::condition_variable changed; // options, eye scans
    Options &options;
    const Storage storage;
    ServerLog log;

    Nic nic;
    std::optional<Nic> nextNic;
    QDeadlineTimer moveTime{QDeadlineTimer::Forever};
    /// Makes the main loop look at ports, times and the following flag anew.
    std::function<void()> wakeMainLoop = [] {};
    bool shutDown = false;

    std::list<std::shared_ptr<Connection>> connections;
    std::list<Session> sessions;
    std::map<std::array<quint32, 4>, quint32> registers; // by kind of access, bank or link, index, address
    quint32 lastId = 0;                                  // of logins and open files
    QElapsedTimer sinceLastCall;

private:
    void TellOfLink(bool up);
};
