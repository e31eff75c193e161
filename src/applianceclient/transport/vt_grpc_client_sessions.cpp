// Sessions, and the project of a session's logical unit.

#include "applianceclient/records/vt_cfg_session.h"
#include "applianceclient/transport/management_channel.h"
#include "applianceclient/transport/vt_grpc_client.h"

using Stub = ManagementChannel::Stub;

namespace
{

constexpr qsizetype largestInlineProject = 4 << 20;

std::unique_ptr<VtCfgLogicalUnit> LogicalUnitOf(const dovGrpc::SessionInfo::LogicalUnit &info)
{
    auto unit = std::make_unique<VtCfgLogicalUnit>();
    unit->setUuid(info.uuid());
    unit->setName(FromWire(info.name()));
    unit->setNotes(FromWire(info.notes()));
    unit->setMemory(info.memory());
    unit->setUsedLanes(QList<quint8>(info.usedlanes().begin(), info.usedlanes().end()));
    unit->setProjectFileName(FromWire(info.projectfile()));
    for (const quint32 id : info.connectorid())
        unit->addConnectorId({.slotNr = quint16(id >> 16), .connectorNr = quint16(id)});
    for (const dovGrpc::SessionInfo::CaptureUnit &captureInfo : info.captureunits()) {
        VtCfgCaptureUnit captureUnit;
        captureUnit.setUuid(captureInfo.uuid());
        captureUnit.setSize(captureInfo.memory());
        captureUnit.setIndex(captureInfo.index());
        unit->AddCaptureUnit(captureUnit);
    }
    return unit;
}

std::unique_ptr<VtCfgSession> SessionOf(const dovGrpc::SessionInfo &info)
{
    auto session = std::make_unique<VtCfgSession>();
    session->setUuid(info.uuid());
    session->setName(FromWire(info.name()));
    session->setNotes(FromWire(info.notes()));
    session->setIsFunctional(!info.has_isfunctional() || info.isfunctional());
    session->setStatusMessage(FromWire(info.statusmessage()));
    for (const dovGrpc::SessionInfo::LogicalUnit &unit : info.logicalunit())
        session->AddLogicalUnit(LogicalUnitOf(unit));

    QStringList allowedUsers;
    for (const std::string &name : info.users().allowedusers())
        allowedUsers.append(FromWire(name));
    session->setAllowedUser(allowedUsers);
    session->setAllowAllUsers(info.users().allowallusers());

    VtCfgSessionState &state = session->getState();
    state.setInUse(info.state().inuse());
    state.setUser(FromWire(info.state().username()));
    state.setClientName(FromWire(info.state().clientname()));
    state.setClientUuid(QUuid::fromString(FromWire(info.state().clientuuid())));
    return session;
}

// Adding and updating a session have messages of their own, with fields of the same names.

void WriteIdentity(const auto &record, auto &message)
{
    message.set_uuid(record.getUuid());
    message.set_name(ToWire(record.getName()));
    message.set_notes(ToWire(record.getNotes()));
}

void WriteSession(const VtCfgSession &session, auto &identity, auto &users, auto &units)
{
    WriteIdentity(session, identity);
    users.set_allowallusers(session.getAllowAllUsers());
    for (const QString &name : session.getAllowedUsers())
        users.add_allowedusers(ToWire(name));
    for (const VtCfgLogicalUnit *unit : session.getLogicalUnits()) {
        auto &message = *units.Add();
        WriteIdentity(*unit, message);
        for (const quint8 lane : unit->getUsedLanes())
            message.add_usedlanes(lane);
    }
}

void WriteMemory(const CaptureMemoryMap &memory, auto &request)
{
    for (auto unit = memory.cbegin(); unit != memory.cend(); ++unit) {
        dovGrpc::MemorySegment *segment = request.add_memorysegment();
        segment->set_uuid(int(unit.key()));
        segment->set_size(int(unit.value()));
    }
}

dovGrpc::SessionUseRequest UseRequest(unsigned sessionUuid, const QString &userName, const QUuid &clientUuid,
                                      bool force, bool closeClient)
{
    dovGrpc::SessionUseRequest request;
    request.set_sessionuuid(sessionUuid);
    request.set_username(ToWire(userName));
    request.set_clientuuid(ToWire(clientUuid.toString()));
    request.set_force(force);
    request.set_closeclient(closeClient);
    return request;
}

} // namespace

ZemResV<unsigned> VtGrpcClient::SessionNewUuid()
{
    dovGrpc::SessionNewUuidReply reply;
    ZemResV<unsigned> result;
    result += channel->Fetch(&Stub::SessionNewUuid, dovGrpc::SessionNewUuidRequest(), reply);
    result.setValue(reply.uuid());
    return result;
}

ZemResV<int> VtGrpcClient::SessionCount()
{
    dovGrpc::SessionCountReply reply;
    ZemResV<int> result;
    result += channel->Exchange(&Stub::SessionCount, dovGrpc::SessionCountRequest(), reply);
    if (reply.sessions() < 0) {
        result += channel->LastError();
        if (!result.HasError())
            result += ManagementChannel::Refused();
    }
    result.setValue(reply.sessions());
    return result;
}

static ZemResV<VtCfgSession *> FetchSession(ManagementChannel &channel,
                                            const dovGrpc::GetSessionInfoRequest &request)
{
    dovGrpc::GetSessionInfoReply reply;
    ZemResV<VtCfgSession *> result;
    result += channel.Fetch(&Stub::GetSessionInfo, request, reply);
    if (reply.success())
        result.setValue(SessionOf(reply.sessioninfo()).release());
    return result;
}

ZemResV<VtCfgSession *> VtGrpcClient::GetSessionInfoByIndex(unsigned index)
{
    dovGrpc::GetSessionInfoRequest request;
    request.set_byindex(true);
    request.set_index(index);
    return FetchSession(*channel, request);
}

ZemResV<VtCfgSession *> VtGrpcClient::GetSessionInfoByUuid(unsigned uuid)
{
    dovGrpc::GetSessionInfoRequest request;
    request.set_byuuid(true);
    request.set_uuid(uuid);
    return FetchSession(*channel, request);
}

ZemResV<unsigned> VtGrpcClient::ConnectSession(unsigned sessionUuid, const QString &userName, bool connect,
                                               bool reconnect, const QString &clientName,
                                               const QUuid &clientUuid, unsigned irqPort,
                                               QString &targetFolder)
{
    dovGrpc::SessionUseRequest request = UseRequest(sessionUuid, userName, clientUuid, false, false);
    request.set_connect(connect);
    request.set_reconnect(reconnect);
    request.set_clientname(ToWire(clientName));
    request.set_irqport(irqPort);
    dovGrpc::SessionUseReply reply;
    ZemResV<unsigned> result;
    result += channel->Fetch(&Stub::SessionUse, request, reply);
    result.setValue(reply.portnr());
    targetFolder = FromWire(reply.targetfolder());
    return result;
}

ZemRes VtGrpcClient::DisconnectSession(unsigned sessionUuid, const QString &userName, unsigned dataPortNr,
                                       bool force, bool closeClient)
{
    dovGrpc::SessionUseRequest request = UseRequest(sessionUuid, userName, QUuid(), force, closeClient);
    request.set_disconnect(true);
    request.set_dataportnr(dataPortNr);
    return channel->Call(&Stub::SessionUse, request);
}

ZemRes VtGrpcClient::SessionUpdate(const VtCfgSession *session)
{
    dovGrpc::SessionUpdateRequest request;
    WriteSession(*session, *request.mutable_sessionupdate(), *request.mutable_usersupdate(),
                 *request.mutable_logicunitupdate());
    return channel->Call(&Stub::SessionUpdate, request);
}

ZemRes VtGrpcClient::SessionAdd(const VtCfgSession *session)
{
    dovGrpc::SessionAddRequest request;
    dovGrpc::SessionInfo &info = *request.mutable_sessioninfo();
    WriteSession(*session, info, *info.mutable_users(), *info.mutable_logicalunit());
    return channel->Call(&Stub::SessionAdd, request);
}

ZemRes VtGrpcClient::SessionRemove(const VtCfgSession *session)
{
    dovGrpc::SessionRemoveRequest request;
    request.set_uuid(session->getUuid());
    return channel->Call(&Stub::SessionRemove, request);
}

ZemRes VtGrpcClient::SendProjectFile(const ProjectFileTransfer &project)
{
    if (project.content.size() > largestInlineProject)
        return ZemErrCodes::PlainFailure(
            ZemErrCodes::TransferSize,
            tr("Exceeded gRPC maximum transfer size of %1 bytes.").arg(largestInlineProject));
    using Request = dovGrpc::SendProjectFileRequest;
    Request request;
    request.set_sessionuuid(project.sessionUuid);
    request.set_logicalunituuid(project.logicalUnitUuid);
    request.set_filename(ToWire(project.fileName));
    request.set_filecontent(project.content.toStdString());
    request.set_txlanerate(project.txLaneRate);
    request.set_rxlanerate(project.rxLaneRate);
    request.set_nroflanes(project.nrOfLanes);
    WriteMemory(project.memoryAllocation, request);
    request.set_ipuuid(ToWire(project.ipUuid));
    request.set_ecoid(project.ecoId);
    request.set_ibertmode(project.ibertMode);
    request.set_xceivertype(ToWire(project.xceiverType));
    request.set_xceiverequal(ToWire(project.xceiverEqual, Request::XceiverEqual_MAX));
    request.set_iptype(ToWire(project.ipType, Request::IpType_MAX));
    return channel->Call(&Stub::SendProjectFile, request);
}

ZemRes VtGrpcClient::StreamProjectFile(unsigned sessionUuid, unsigned logicalUnitUuid,
                                       const QString &fileName, const QByteArray &content)
{
    if (!channel->stub)
        return ManagementChannel::NotConnected();
    GrpcCall call(channel->calls, {});
    StallWatch stalls(call);
    const auto stream = channel->stub->StreamProjectFile(&call);
    dovGrpc::StreamProjectFileRequest request;
    request.set_sessionuuid(sessionUuid);
    request.set_logicalunituuid(logicalUnitUuid);
    request.set_filename(ToWire(fileName));
    bool sent = true;
    for (qsizetype offset = 0; sent && !request.last(); offset += sliceSize) {
        SetSlice(request, content, offset);
        sent = stream->Write(request);
        stalls.NoteProgress();
    }
    dovGrpc::StreamProjectFileReply reply;
    const bool taken = sent && stream->Read(&reply) && reply.success();
    CloseUpload(*stream);
    if (taken)
        return {};
    ZemRes result = channel->LastError();
    return result.HasError() ? result : result += ZemErrCodes::Failure(ZemErrCodes::ProjectStreaming);
}

ZemRes VtGrpcClient::CloseProjectFile(unsigned logicalUnitUuid)
{
    dovGrpc::CloseProjectFileRequest request;
    request.set_logicalunituuid(logicalUnitUuid);
    return channel->Call(&Stub::CloseProjectFile, request);
}

ZemRes VtGrpcClient::LinkMemoryAllocation(unsigned logicalUnitUuid, const CaptureMemoryMap &memoryAllocation)
{
    dovGrpc::LinkMemoryAllocationRequest request;
    request.set_logicalunituuid(logicalUnitUuid);
    WriteMemory(memoryAllocation, request);
    return channel->Call(&Stub::LinkMemoryAllocation, request);
}
