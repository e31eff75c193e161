#include "zpserver/service/simulator.h"

#include <cstdio>

namespace
{
constexpr quint32 firstUnitId = 101;
}

void Print(const QString &line)
{
    std::fputs((line.toUtf8() + '\n').constData(), stdout);
    std::fflush(stdout);
}

Simulator::Simulator(Options &options, const Storage &storage, Nic nic)
    : options(options), storage(storage), log(storage.getFolder()), nic(std::move(nic))
{
    for (quint32 id = 1; const auto unit = BuiltInUnit(firstUnitId + id - 1); ++id) {
        dovGrpc::SessionInfo &info = sessions.emplace_back().info;
        info.set_uuid(id);
        info.set_name("Simulated session " + std::to_string(id));
        info.mutable_users()->set_allowallusers(true);
        *info.add_logicalunit() = *unit;
    }
    sinceLastCall.start();
}

std::optional<dovGrpc::SessionInfo::LogicalUnit> Simulator::BuiltInUnit(quint32 id) const
{
    const quint32 connector = id - firstUnitId + 1;
    if (connector < 1 || connector > (options.appliance ? 2 : 1))
        return {};
    dovGrpc::SessionInfo::LogicalUnit unit;
    unit.set_uuid(id);
    unit.set_name("Simulated unit " + std::to_string(connector));
    unit.set_memory(4096);
    unit.add_connectorid(1 << 16 | connector);
    for (quint32 lane = 0; lane < 4; ++lane)
        unit.add_usedlanes(lane);
    return unit;
}

Session *Simulator::FindSession(quint32 id)
{
    const auto found = std::ranges::find(sessions, id, &Session::Id);
    return found == sessions.end() ? nullptr : &*found;
}

void Simulator::Free(Session &session)
{
    if (!session.use)
        return;
    session.use->capturePort->HangUp();
    for (const auto &connection : connections) {
        if (connection->port == Port::Capture && connection->sessionId == session.Id()) {
            connection->socket->HangUp();
            connection->sessionId = 0; // a call that is on its way must not reach the next user's session
        }
    }
    session.use.reset();
    session.info.clear_state();
    wakeMainLoop();
}

void Simulator::EndLogin(Connection &connection, bool lost)
{
    if (!connection.login)
        return;
    log.Add(QString("User %1 %2.").arg(connection.login->userName, lost ? "was lost" : "logged out"));
    connection.login.reset();
    connection.files.clear();
    for (Session &session : sessions) {
        if (!session.use || session.use->holder != &connection)
            continue;
        if (lost && options.appliance)
            session.use->holder = nullptr;
        else
            Free(session);
    }
}

void Simulator::EndLateLogins()
{
    for (const auto &connection : connections)
        if (connection->login && connection->login->nextHeartBeat.hasExpired())
            EndLogin(*connection, true);
}

void Simulator::DropClients()
{
    for (Session &session : sessions)
        Free(session);
    for (const auto &connection : connections) {
        EndLogin(*connection, true);
        if (connection->port != Port::Director)
            connection->socket->HangUp();
    }
}

void Simulator::MoveToNextNic()
{
    moveTime = QDeadlineTimer::Forever;
    if (!nextNic)
        return;
    DropClients();
    for (const auto &listener : {nic.control, nic.director, nic.discovery})
        listener->HangUp();
    nic = *std::exchange(nextNic, {});
    log.Add(QString("Moved to %1.").arg(nic.address.toString()));
}

dovGrpc::MsgStreamReply::IpInfo Simulator::CoreInfo(quint32 unitId, const LogicalUnit::Project &project) const
{
    const Options::Core core = options.core.value_or(Options::Core{project.core, project.ecoId});
    dovGrpc::MsgStreamReply::IpInfo info;
    info.set_logicalunituuid(unitId);
    info.set_matchingipuuid(core.uuid == project.core);
    info.set_ipuuid(core.uuid.toString(QUuid::WithoutBraces).toStdString());
    info.set_projectipuuid(project.core.toString(QUuid::WithoutBraces).toStdString());
    info.set_ecocompatible(true);
    info.set_matchingecoid(core.ecoId == project.ecoId);
    info.set_ecoid(core.ecoId);
    info.set_projectecoid(project.ecoId);
    return info;
}

/// A client hears of the units of its sessions; one without a session, of the first unit.
void Simulator::TellOfLink(bool up)
{
    for (const auto &connection : connections) {
        EventLine::Events events;
        for (const Session &session : sessions) {
            if (!session.use || session.use->holder != connection.get())
                continue;
            for (const auto &unit : session.info.logicalunit())
                events.add_iplinkstate()->set_logicalunituuid(unit.uuid());
            for (const auto &[id, unit] : session.use->units)
                if (up && unit.project) // a bitstream may have been loaded
                    *events.add_ipinfo() = CoreInfo(id, *unit.project);
        }
        if (events.iplinkstate().empty())
            events.add_iplinkstate()->set_logicalunituuid(firstUnitId);
        for (auto &link : *events.mutable_iplinkstate())
            link.set_linkup(up);
        connection->Tell(events);
    }
}

void Simulator::FollowOptions()
{
    const Options::News news = std::exchange(options.news, {});
    EventLine::Events plugged;
    dovGrpc::MsgStreamReply::UsbRuvirEvent *probe = plugged.add_usbruvirevent();
    probe->set_attached(options.probeAttached);
    probe->set_detached(!options.probeAttached);
    probe->set_name(probeName);
    for (const auto &connection : connections) {
        if (news.probe)
            connection->Tell(plugged);
        if (connection->messageStream && options.breaking.contains("MsgStream"))
            connection->breakMessageStream();
    }
    if (news.linkUp)
        TellOfLink(*news.linkUp);

    for (Session &session : sessions) {
        if (!session.use)
            continue;
        for (auto &[id, unit] : session.use->units) {
            for (auto &[index, captureUnit] : unit.captureUnits)
                captureUnit.QuirksChanged();
            if (news.core && unit.project && session.use->holder) {
                EventLine::Events events;
                *events.add_ipinfo() = CoreInfo(id, *unit.project);
                session.use->holder->Tell(events);
            }
        }
    }
    changed.notify_all();
}
