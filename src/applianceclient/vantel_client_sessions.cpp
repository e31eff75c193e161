// Reading, editing, taking and leaving sessions, and the projects of their logical units.

#include "applianceclient/explained.h"
#include "applianceclient/links/vt_link_choice.h"
#include "applianceclient/records/vt_cfg_client.h"
#include "applianceclient/vantel_client.h"
#include "foundation/post_work.h"
#include "foundation/work_for.h"
#include "foundation/work_stop.h"

#include <QFileInfo>

ZemResV<int> VantelClient::SessionCount(VtCfgVantel *vantel)
{
    return Explained(links->Of(vantel)->SessionCount(), ZemErrCodes::SessionCountRead,
                     tr("Failed to read the sessions count from Vantel '%1'.").arg(NameOf(vantel)));
}

static ZemRes CopyOut(const ZemResV<VtCfgSession *> &read, const VtCfgVantel *vantel, VtCfgSession &session)
{
    const std::unique_ptr<VtCfgSession> record(read.getValue());
    if (!read.HasError()) {
        const VtCfgLock lock;
        session = *record;
    }
    return Explained<ZemRes>(
        read, ZemErrCodes::SessionsRead,
        VantelClient::tr("Failed to read sessions information from Vantel '%1'.").arg(NameOf(vantel)));
}

ZemRes VantelClient::GetSessionInfoByIndex(VtCfgVantel *vantel, quint32 index, VtCfgSession &session)
{
    return CopyOut(links->Of(vantel)->GetSessionInfoByIndex(index), vantel, session);
}

ZemRes VantelClient::GetSessionInfoByUuid(VtCfgVantel *vantel, quint32 uuid, VtCfgSession &session)
{
    return CopyOut(links->Of(vantel)->GetSessionInfoByUuid(uuid), vantel, session);
}

ZemResV<unsigned> VantelClient::SessionNewUuid(VtCfgVantel *vantel)
{
    return Explained(links->Of(vantel)->SessionNewUuid(), ZemErrCodes::SessionNewUuid,
                     tr("Failed to get a new session UUID from Vantel '%1'.").arg(NameOf(vantel)));
}

ZemRes VantelClient::SessionsInfoForVantel(VtCfgVantel *vantel)
{
    constexpr int mostSessions = 10'000; // a larger count is nonsense, and would keep the engine for ever

    const ZemResV<int> count = SessionCount(vantel);
    if (count.HasError()) {
        vantel->DeleteSessions();
        return count;
    }
    if (count.getValue() > mostSessions)
        return ZemErrCodes::Failure(ZemErrCodes::SessionCountRead);

    ZemRes result;
    std::vector<std::unique_ptr<VtCfgSession>> sessions;
    for (int index = 0; index < count.getValue() && !result.HasError(); ++index) {
        auto session = std::make_unique<VtCfgSession>();
        result += GetSessionInfoByIndex(vantel, quint32(index), *session);
        if (!result.HasError())
            sessions.push_back(std::move(session));
    }

    const VtCfgLock lock; // nobody sees the list half in its new order
    QList<quint32> uuids;
    for (std::unique_ptr<VtCfgSession> &session : sessions)
        uuids.append(vantel->UpdateSessionInfo(std::move(session))->getUuid());
    if (!result.HasError())
        vantel->RemoveObsoleteSessions(uuids);
    return result;
}

ZemRes VantelClient::SessionUpdate(VtCfgVantel *vantel, const VtCfgSession *session)
{
    const ZemRes result = links->Of(vantel)->SessionUpdate(session);
    const QString uuid = QString::number(session->getUuid());
    if (!result.HasError())
        emit Log(tr("Updated session information for session with UUID %1 on Vantel '%2'")
                     .arg(uuid, NameOf(vantel)));
    return Explained(result, ZemErrCodes::SessionUpdate,
                     tr("Failed to update session information for session with UUID %1 on Vantel '%2'.")
                         .arg(uuid, NameOf(vantel)),
                     Shown::InBox);
}

ZemRes VantelClient::AddRemoveSession(bool add, VtCfgVantel *vantel, const VtCfgSession *session)
{
    return links->Of(vantel)->SessionAddRemove(add, session);
}

/// Writes into the records that the link holds the session.
static void NoteSessionTaken(const VtVantelLink &link, quint32 uuid, bool forIbert)
{
    const QString userName = link.getUserName();
    VtCfgLink *record = link.getCfg();
    const VtCfgLock lock;
    record->setSessionConnected(true);
    record->setSessionConnectedForIbert(forIbert);
    record->setSessionId(uuid);
    record->setUsedByScript(WorkFor::Now() == WorkFor::Script);
    for (VtCfgLink *login : record->getCfgVantel()->getLinks()) {
        QList<quint32> ended = login->getEndedSessions();
        ended.removeOne(uuid);
        login->setEndedSessions(ended);
    }
    if (VtCfgSession *session = record->getCfgVantel()->SessionByUuid(uuid)) {
        VtCfgSessionState &state = session->getState();
        state.setInUse(true);
        state.setUser(userName);
        state.setClientName(VtCfgClient::getInstance()->getName());
        state.setClientUuid(VtCfgClient::getInstance()->getUuid());
    }
}

/// The appliance may have granted a session to somebody who had given up waiting for it. It may have been
/// taken once more meanwhile, and then is wanted.
static void GiveBackUnwanted(const VtLinkChoice::Link &link, quint32 uuid)
{
    const WorkFor nobody(WorkFor::Nobody);
    const std::unique_ptr<VtCfgSession> session(link->GetSessionInfoByUuid(uuid).getValue());
    if (session && session->getState().IsOwn() && !link->getSessions().contains(uuid))
        link->DisconnectSession(link->getUserName(), uuid, false, false);
}

ZemRes VantelClient::TakeSession(VtCfgLink *record, quint32 uuid, bool again, bool forIbert,
                                 QString &targetFolder)
{
    const VtCfgSession *session = record->getCfgVantel()->SessionByUuid(uuid);
    if (session && !session->getIsFunctional())
        return ZemErrCodes::PlainFailure(
            ZemErrCodes::SessionNotFunctional,
            tr("Could not connect to the session.\nThe session does not seem to be functional."), true);

    const Link link = pool->GetVantelLink(record);
    again |= link && link->getSessions().contains(uuid); // to the appliance it would be another user's
    const QString user = link ? link->getUserName() : record->getUserName();
    const QString number = QString::number(uuid);
    const qint32 code = again ? ZemErrCodes::SessionReconnect : ZemErrCodes::SessionConnect;
    const QString failure = (again ? tr("Failed to reconnect user %1 to session with UUID %2 on Vantel '%3'.")
                                   : tr("Failed to connect user %1 to session with UUID %2 on Vantel '%3'."))
                                .arg(user, number, NameOf(record->getCfgVantel()));
    if (!session)
        return ZemErrCodes::Failure(code, failure, true);

    const VtCfgClient *self = VtCfgClient::getInstance();
    const quint32 port = record->getClientIrqPort();
    const quint32 former = link ? link->getSessions().value(0, uuid) : uuid;
    const ZemRes result =
        !link   ? ZemErrCodes::Failure(ZemErrCodes::NotConnected)
        : again ? link->ReconnectSession(user, uuid, self->getName(), self->getUuid(), port, targetFolder)
                : link->ConnectSession(user, uuid, self->getName(), self->getUuid(), port, targetFolder);
    if (result.HasError() && link && !again && WorkStop().stop_requested())
        PostWorkToPool([link, uuid] { GiveBackUnwanted(link, uuid); }, closings);
    if (result.HasError())
        return Explained(result, code, failure, Shown::InBox);

    NoteSessionTaken(*link, uuid, forIbert);
    if (former != uuid) // it stays taken, but the project leaves it
        AnnounceClosing(record->getCfgVantel(), former);
    links->NoteUsed(link);
    emit Log((again ? tr("User %1 reconnected to session with UUID %2.")
                    : tr("User %1 connected to session with UUID %2."))
                 .arg(user, number));
    emit SessionConnected(true);
    return result;
}

ZemRes VantelClient::ConnectSession(VtCfgLink *record, quint32 uuid, bool forIbert, QString &targetFolder)
{
    return TakeSession(record, uuid, false, forIbert, targetFolder);
}

ZemRes VantelClient::ReconnectSession(VtCfgLink *record, quint32 uuid, QString &targetFolder)
{
    return TakeSession(record, uuid, true, false, targetFolder);
}

ZemRes VantelClient::DisconnectSession(VtCfgLink *record, quint32 uuid, bool force, bool closeClient)
{
    VtCfgVantel *vantel = record->getCfgVantel();
    const Link link = links->Of(record);
    const bool own = link->getSessions().contains(uuid);
    const VtCfgSession *session = vantel->SessionByUuid(uuid);
    if (!session && !own)
        return {};

    if (link->getSessions().startsWith(uuid)) // the project has left the earlier ones
        AnnounceClosing(vantel, uuid);
    if (own && session && cfg.getDeleteVpfFileOnClose())
        RemoveProjectFiles(link, *session);
    const ZemRes result = link->getCfg()
                              ? link->DisconnectSession(link->getUserName(), uuid, force, closeClient)
                              : ZemErrCodes::Failure(ZemErrCodes::NotConnected);
    if (!result.HasError())
        NoteSessionLeft(record, uuid);
    return Explained(result, ZemErrCodes::SessionDisconnect,
                     tr("Failed to cleanly disconnect from session with UUID %1 on Vantel '%2'.")
                         .arg(uuid)
                         .arg(NameOf(vantel)));
}

/// Afterwards the link holds none, whatever the appliance says.
ZemRes VantelClient::GiveUpSessions(const Link &link)
{
    ZemRes result;
    for (const unsigned uuid : link->getSessions()) {
        result += DisconnectSession(link->getCfg(), uuid, false, false);
        NoteSessionLeft(link->getCfg(), uuid);
    }
    return result;
}

void VantelClient::RemoveProjectFiles(const Link &link, const VtCfgSession &session)
{
    for (const VtCfgLogicalUnit *unit : session.getLogicalUnits()) {
        const QString name = QFileInfo(unit->getProjectFileName()).fileName();
        if (name.isEmpty() || name == "." || name == "..") // the path would name a folder
            continue;
        // A project that was chosen but never sent isn't there: no failure of the leaving.
        link->RemoveFile(QString("HOME/%1/%2/%3/%4")
                             .arg(link->getUserName(), QString::number(session.getUuid()),
                                  QString::number(unit->getUuid()), name));
    }
}

void VantelClient::NoteSessionLeft(VtCfgLink *record, quint32 uuid)
{
    {
        const VtCfgLock lock;
        if (VtCfgSession *session = record->getCfgVantel()->SessionByUuid(uuid))
            session->getState() = {};
        if (!record->getSessionConnected() || record->getSessionId() != uuid)
            return;
        record->setSessionConnected(false);
        record->setSessionConnectedForIbert(false);
        record->setSessionId(0);
    }
    emit SessionConnected(false);
}

void VantelClient::AnnounceClosing(const VtCfgVantel *vantel, quint32 sessionUuid)
{
    const VtCfgSession *session = vantel->SessionByUuid(sessionUuid);
    const VtCfgLogicalUnit *unit = session ? session->LogicalUnitByIndex(0) : nullptr;
    const HandOver done;
    const auto announce = [this, done, serialNr = vantel->getSerialNr(), uuid = unit ? unit->getUuid() : 0] {
        emit PreCloseConnection(serialNr, uuid);
        done.MarkDone();
    };
    if (InGuiThread())
        return announce();
    PostWork(this, announce);
    const std::stop_callback giveUp(ending.get_token(), [done] { done.MarkDone(); });
    done.Wait();
}

ZemRes VantelClient::SendProjectFile(VtCfgVantel *vantel, const VtCfgSession *session,
                                     const VtCfgLogicalUnit *unit, const MemoryMap &memory,
                                     const QString &ipUuid, quint16 ecoId, quint32 ipType)
{
    const Link link = links->Of(vantel, *session);
    const ZemRes result = link->SendProjectFile({
        .sessionUuid = session->getUuid(),
        .logicalUnitUuid = unit->getUuid(),
        .fileName = QFileInfo(unit->getProjectFileName()).fileName(),
        .content = unit->getProjectFileContent(),
        .txLaneRate = unit->getTxLaneRate(),
        .rxLaneRate = unit->getRxLaneRate(),
        .nrOfLanes = unit->getNrOfLanes(),
        .xceiverType = unit->getTransceiverType(),
        .xceiverEqual = unit->getEqualizationType(),
        .memoryAllocation = memory,
        .ipUuid = ipUuid,
        .ecoId = ecoId,
        .ibertMode = link->getCfg() && link->getCfg()->getSessionConnectedForIbert(),
        .ipType = ipType,
    });
    if (!result.HasError())
        links->NoteUsed(link);
    return Reported(result);
}

ZemRes VantelClient::CloseProjectFile(VtCfgVantel *vantel, const VtCfgSession *session,
                                      quint32 logicalUnitUuid)
{
    const Link link = links->Of(vantel, *session);
    if (!link->getCfg())
        return ZemErrCodes::Failure(ZemErrCodes::NotConnected);
    AnnounceClosing(vantel, session->getUuid());
    return link->CloseProjectFile(session->getUuid(), logicalUnitUuid);
}

ZemRes VantelClient::LinkMemoryAllocation(VtCfgVantel *vantel, const VtCfgSession *session,
                                          quint32 logicalUnitUuid, const MemoryMap &memory)
{
    return Reported(Explained(
        links->Of(vantel, *session)->LinkMemoryAllocation(logicalUnitUuid, memory),
        ZemErrCodes::MemoryAllocation,
        tr("Failed to change the memory allocation for Vantel '%1'.").arg(NameOf(vantel)), Shown::InBox));
}
