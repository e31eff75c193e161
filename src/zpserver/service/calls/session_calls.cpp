#include "zpserver/service/call.h"

namespace
{

ZemRes NoSession(quint32 id) { return Refusal(QString("There is no session %1.").arg(id)); }

ZemRes InUse() { return Refusal(zemErrCodes->Text(ZemErrCodes::SessionInUse), ZemErrCodes::SessionInUse); }

/// Empty for a session that works.
std::string FaultOf(const pb::SessionInfo &info)
{
    for (const auto &unit : info.logicalunit())
        if (unit.usedlanes().empty())
            return "Logical unit " + std::to_string(unit.uuid()) + " has no lanes.";
    return {};
}

ZemRes SessionNewUuid(Call &call, const pb::SessionNewUuidRequest &, pb::SessionNewUuidReply &reply)
{
    quint32 id = 1;
    while (call.simulator.FindSession(id))
        ++id;
    reply.set_uuid(id);
    return {};
}

ZemRes SessionCount(Call &call, const pb::SessionCountRequest &, pb::SessionCountReply &reply)
{
    reply.set_sessions(int(call.simulator.sessions.size()));
    return {};
}

void AddProject(const LogicalUnit &unit, pb::SessionInfo::LogicalUnit &info)
{
    if (unit.project)
        info.set_projectfile(unit.project->fileName.toStdString());
    for (const auto &[index, captureUnit] : unit.captureUnits) {
        pb::SessionInfo::CaptureUnit *entry = info.add_captureunits();
        entry->set_uuid(100 * info.uuid() + index);
        entry->set_index(index);
        entry->set_memory(captureUnit.memoryInMiB);
    }
}

ZemRes GetSessionInfo(Call &call, const pb::GetSessionInfoRequest &request, pb::GetSessionInfoReply &reply)
{
    std::list<Session> &sessions = call.simulator.sessions;
    if (request.byindex() && request.index() >= sessions.size())
        return Refusal(QString("There is no session at index %1.").arg(request.index()));
    const Session *session = request.byindex() ? &*std::next(sessions.begin(), request.index())
                                               : call.simulator.FindSession(request.uuid());
    if (!session)
        return NoSession(request.uuid());

    pb::SessionInfo &info = *reply.mutable_sessioninfo() = session->info;
    info.set_statusmessage(FaultOf(info));
    info.set_isfunctional(info.statusmessage().empty());
    if (session->use)
        for (auto &unit : *info.mutable_logicalunit())
            AddProject(session->use->units[unit.uuid()], unit);
    return {};
}

ZemRes MayTake(const Call &call, const Session &session, bool again)
{
    const QString &user = call.connection.login->userName;
    const pb::SessionInfo::Users &users = session.info.users();
    if (!users.allowallusers() && std::ranges::count(users.allowedusers(), user.toStdString()) == 0)
        return Refusal(QString("User '%1' may not use session %2.").arg(user, QString::number(session.Id())));
    if (const std::string fault = FaultOf(session.info); !fault.empty())
        return Refusal(Text(fault));
    const Session::Use *use = session.use.get();
    const bool isBack =
        use && again && use->userName == user && (!use->holder || use->holder == &call.connection);
    return !use || isBack ? ZemRes() : InUse();
}

ZemRes Take(Call &call, Session &session, const pb::SessionUseRequest &request, pb::SessionUseReply &reply)
{
    if (const ZemRes allowed = MayTake(call, session, request.reconnect()); allowed.HasError())
        return allowed;
    const QString user = call.connection.login->userName;
    QString folder;
    if (const ZemRes made = call.simulator.storage.MakeFolder(Session::FolderOf(user, session.Id()), folder);
        made.HasError())
        return made;
    if (!session.use) {
        const std::shared_ptr<Socket> port = Socket::Listen(call.simulator.nic.address, 0);
        if (!port)
            return Refusal("Failed to open a capture port.");
        session.use = std::make_unique<Session::Use>();
        session.use->userName = user;
        session.use->capturePort = port;
        call.simulator.wakeMainLoop();
    }
    session.use->holder = &call.connection;

    pb::SessionInfo::State *state = session.info.mutable_state();
    state->set_inuse(true);
    state->set_username(user.toStdString());
    state->set_clientname(request.clientname());
    state->set_clientuuid(request.clientuuid());
    reply.set_portnr(session.use->capturePort->Port());
    reply.set_targetfolder(folder.toStdString());
    return {};
}

ZemRes Leave(Call &call, Session &session, const pb::SessionUseRequest &request)
{
    if (const ZemRes allowed = request.force() ? call.NeedAdministrator() : ZemRes(); allowed.HasError())
        return allowed;
    if (!session.use)
        return {};
    if (!request.force() && session.use->userName != call.connection.login->userName)
        return InUse();
    if (const Connection *holder = session.use->holder; holder && holder != &call.connection) {
        EventLine::Events events;
        events.set_requestdisconnect(true);
        events.set_closeclient(request.closeclient());
        holder->Tell(events);
    }
    call.simulator.Free(session);
    return {};
}

ZemRes SessionUse(Call &call, const pb::SessionUseRequest &request, pb::SessionUseReply &reply)
{
    Session *session = call.simulator.FindSession(request.sessionuuid());
    if (!session)
        return NoSession(request.sessionuuid());
    if (request.connect() + request.reconnect() + request.disconnect() != 1)
        return Refusal("A session is either taken, taken again or left.");
    return request.disconnect() ? Leave(call, *session, request) : Take(call, *session, request, reply);
}

/// From a unit of either request.
template <typename Wanted>
void Change(pb::SessionInfo::LogicalUnit &unit, const Wanted &wanted)
{
    unit.set_name(wanted.name());
    unit.set_notes(wanted.notes());
    *unit.mutable_usedlanes() = wanted.usedlanes();
}

ZemRes SessionAdd(Call &call, const pb::SessionAddRequest &request, pb::SessionAddReply &)
{
    const pb::SessionInfo &wanted = request.sessioninfo();
    if (wanted.uuid() == 0 || call.simulator.FindSession(wanted.uuid()))
        return Refusal(QString("A new session can't have the id %1.").arg(wanted.uuid()));
    Session session;
    session.info.set_uuid(wanted.uuid());
    session.info.set_name(wanted.name());
    session.info.set_notes(wanted.notes());
    *session.info.mutable_users() = wanted.users();
    for (const auto &unit : wanted.logicalunit()) {
        const auto hardware = call.simulator.BuiltInUnit(unit.uuid());
        if (!hardware || session.UnitInfo(unit.uuid()))
            return Refusal(QString("There is no logical unit %1 to add.").arg(unit.uuid()));
        Change(*session.info.add_logicalunit() = *hardware, unit);
    }
    call.simulator.sessions.push_back(std::move(session));
    return {};
}

ZemRes SessionUpdate(Call &call, const pb::SessionUpdateRequest &request, pb::SessionUpdateReply &)
{
    Session *session = call.simulator.FindSession(request.sessionupdate().uuid());
    if (!session)
        return NoSession(request.sessionupdate().uuid());
    for (const auto &unit : request.logicunitupdate())
        if (!session->UnitInfo(unit.uuid()))
            return Refusal(QString("The session has no logical unit %1.").arg(unit.uuid()));

    session->info.set_name(request.sessionupdate().name());
    session->info.set_notes(request.sessionupdate().notes());
    session->info.mutable_users()->set_allowallusers(request.usersupdate().allowallusers());
    *session->info.mutable_users()->mutable_allowedusers() = request.usersupdate().allowedusers();
    for (const auto &unit : request.logicunitupdate())
        Change(*session->UnitInfo(unit.uuid()), unit);
    return {};
}

ZemRes SessionRemove(Call &call, const pb::SessionRemoveRequest &request, pb::SessionRemoveReply &)
{
    const Session *session = call.simulator.FindSession(request.uuid());
    if (!session)
        return NoSession(request.uuid());
    if (session->use)
        return Refusal(QString("Session %1 is in use.").arg(request.uuid()));
    call.simulator.sessions.remove_if([&](const Session &each) { return &each == session; });
    return {};
}

} // namespace

Routes SessionRoutes()
{
    return {
        {"SessionNewUuid", Access::User, SessionNewUuid},
        {"SessionCount", Access::User, SessionCount},
        {"GetSessionInfo", Access::User, GetSessionInfo},
        {"SessionUse", Access::User, SessionUse},
        {"SessionAdd", Access::Administrator, SessionAdd},
        {"SessionUpdate", Access::Administrator, SessionUpdate},
        {"SessionRemove", Access::Administrator, SessionRemove},
    };
}
