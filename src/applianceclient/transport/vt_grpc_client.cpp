// The channel itself, logins and accounts, the ways of the events, and the USB probe.

#include "applianceclient/transport/vt_grpc_client.h"

#include "applianceclient/records/vt_cfg.h"
#include "applianceclient/transport/management_channel.h"
#include "applianceclient/transport/vt_grpc_msg_handler.h"

#include <QCoreApplication>

using Stub = ManagementChannel::Stub;

namespace
{

void ReadAccount(const dovGrpc::UserInfo &info, VtCfgUser &user)
{
    user.setUserName(FromWire(info.username()));
    user.setFullName(FromWire(info.fullname()));
    user.setOnline(info.online());
    user.setRole(VtCfgUser::Role(info.role()));
    user.setEmailAddress(FromWire(info.emailaddress()));
}

void WriteAccount(const VtCfgUser &user, dovGrpc::UserInfo &info)
{
    info.set_username(ToWire(user.getUserName()));
    info.set_fullname(ToWire(user.getFullName()));
    info.set_role(user.getRole());
    info.set_emailaddress(ToWire(user.getEmailAddress()));
}

} // namespace

ZemRes ManagementChannel::LastError()
{
    dovGrpc::LastErrorReply reply;
    ZemRes result = Exchange(&Stub::LastError, dovGrpc::LastErrorRequest(), reply, shortCallLimit);
    for (const dovGrpc::ErrorReply &entry : reply.error())
        result.AddErr(entry.error(), FromWire(entry.errormessage()), ZemResErr::Severity(entry.severity()),
                      false, entry.showdialog());
    return result;
}

ZemRes ManagementChannel::Refusal()
{
    const ZemRes result = LastError();
    return result.ErrCount() > 0 ? result : Refused();
}

VtGrpcClient::VtGrpcClient(LoggingQObject *parent)
    : LoggingQObject(parent), channel(std::make_unique<ManagementChannel>())
{
}

VtGrpcClient::~VtGrpcClient() = default;

ZemRes VtGrpcClient::Start(const QHostAddress &address, unsigned port)
{
    if (channel->stub)
        return ZemErrCodes::Failure(ZemErrCodes::StubExists);
    if (address.isNull() || port == 0 || port > 0xffff) {
        emit Log(tr("Failed to create gRPC channel."), ZemLog::CriticalError);
        return ZemErrCodes::Failure(ZemErrCodes::ChannelCreate);
    }
    channel->stub = dovGrpc::DovGrpc::NewStub(NewGrpcChannel(address, port));
    return {};
}

void VtGrpcClient::Stop() { CancelCalls(QDeadlineTimer(0)); }

void VtGrpcClient::CancelCalls(QDeadlineTimer deadline) { channel->calls.CancelAll(deadline); }

ZemResV<unsigned> VtGrpcClient::ConnectUser(const QString &userName, const QByteArray &password,
                                            const QHostAddress &address, unsigned port)
{
    dovGrpc::ConnectUserRequest request;
    request.set_username(ToWire(userName));
    request.set_password(password.toStdString());
    request.set_ipaddress(ToWire(address.toString()));
    request.set_portnr(port);
    dovGrpc::ConnectUserReply reply;
    ZemResV<unsigned> result;
    result += channel->Fetch(&Stub::ConnectUser, request, reply, shortCallLimit);
    result.setValue(reply.uuid());
    return result;
}

ZemRes VtGrpcClient::DisconnectUser(unsigned uuid)
{
    dovGrpc::DisconnectUserRequest request;
    request.set_uuid(uuid);
    return channel->Call(&Stub::DisconnectUser, request, shortCallLimit);
}

ZemRes VtGrpcClient::GetUserInfo(const QString &userName, VtCfgUser &user)
{
    dovGrpc::GetUserInfoRequest request;
    request.set_username(ToWire(userName));
    dovGrpc::GetUserInfoReply reply;
    const ZemRes result = channel->Call(&Stub::GetUserInfo, request, reply);
    ReadAccount(reply.userinfo(), user);
    return result;
}

ZemRes VtGrpcClient::GetUsersInfo(VtCfgVantel *vantel)
{
    dovGrpc::GetUsersInfoReply reply;
    const ZemRes result = channel->Call(&Stub::GetUsersInfo, dovGrpc::GetUsersInfoRequest(), reply);
    const VtCfgLock lock;
    vantel->DeleteUsers();
    for (const dovGrpc::UserInfo &info : reply.userinfolist()) {
        VtCfgUser *known = vantel->GetUser(FromWire(info.username()));
        ReadAccount(info, known ? *known : *vantel->AddUser(std::make_unique<VtCfgUser>()));
    }
    return result;
}

ZemRes VtGrpcClient::AddUser(const VtCfgUser *user)
{
    dovGrpc::AddUserRequest request;
    WriteAccount(*user, *request.mutable_userinfo());
    request.set_password(user->getPassword().toStdString());
    return channel->Call(&Stub::AddUser, request);
}

ZemRes VtGrpcClient::EditUser(const VtCfgUser *user)
{
    dovGrpc::EditUserRequest request;
    WriteAccount(*user, *request.mutable_userinfo());
    return channel->Call(&Stub::EditUser, request);
}

ZemRes VtGrpcClient::DeleteUser(const VtCfgUser *user)
{
    dovGrpc::DeleteUserRequest request;
    request.mutable_userinfo()->set_username(ToWire(user->getUserName()));
    return channel->Call(&Stub::DeleteUser, request);
}

ZemRes VtGrpcClient::ChangePassword(const VtCfgUser *user, const QByteArray &password)
{
    dovGrpc::ChangePasswordRequest request;
    request.mutable_userinfo()->set_username(ToWire(user->getUserName()));
    request.set_password(user->getPassword().toStdString());
    request.set_newpassword(password.toStdString());
    return channel->Call(&Stub::ChangePassword, request);
}

ZemRes VtGrpcClient::SetNicAddress(const VtCfgNic &nic, const QHostAddress &address,
                                   const QHostAddress &subnet, const QHostAddress &gateway, int delay)
{
    dovGrpc::SetNicAddressRequest request;
    request.set_name(ToWire(nic.getName()));
    request.set_address(ToWire(address.toString()));
    request.set_subnet(ToWire(subnet.toString()));
    request.set_gateway(ToWire(gateway.toString()));
    request.set_delay(delay);
    dovGrpc::SetNicAddressReply reply;
    const ZemRes result = channel->Exchange(&Stub::SetNicAddress, request, reply);
    if (result.HasError() || reply.success())
        return result;
    const QString text = tr("Failed to change IP address for NIC '%1' on Vantel '%2' to %3 (Error : 0x%4).")
                             .arg(nic.getName(), nic.getCfgVantel()->getName(), address.toString(),
                                  QString::number(quint32(reply.errorcode()), 16).rightJustified(8, '0'));
    return ZemErrCodes::PlainFailure(reply.errorcode() != 0 ? reply.errorcode() : ZemErrCodes::Network, text,
                                     true);
}

ZemRes VtGrpcClient::EnableIrqChannel(bool enable, unsigned port)
{
    dovGrpc::EnableIrqRequest request;
    request.set_enable(enable);
    request.set_portnr(port);
    // The withdrawal is part of logging out, which mustn't take a minute when the appliance is gone.
    return channel->Call(&Stub::EnableIrq, request, enable ? longCallLimit : shortCallLimit);
}

ZemRes VtGrpcClient::EnableMsgChannel(bool enable, bool *implemented, unsigned *port)
{
    if (msgHandler) {
        emit Log(tr("Disabling message channel."));
        msgHandler->Stop();
        msgHandler.reset();
    }
    if (!enable)
        return {};
    if (!channel->stub)
        return ManagementChannel::NotConnected();

    emit Log(tr("Enabling message channel."));
    msgHandler = std::make_unique<VtGrpcMsgHandler>(*channel);
    connect(msgHandler.get(), &VtGrpcMsgHandler::VtCmdSignal, this, &VtGrpcClient::VtCmdSignal,
            Qt::DirectConnection);
    connect(msgHandler.get(), &LoggingQObject::Log, this, &LoggingQObject::Log, Qt::DirectConnection);
    const bool served = msgHandler->Probe();
    if (implemented)
        *implemented = served;
    if (port)
        *port = served ? unsigned(QCoreApplication::applicationPid()) : 0;
    return served ? msgHandler->Start() : ZemRes();
}

ZemRes VtGrpcClient::GetUsbRuvirState(bool &connected, bool &inUse, QString &name, unsigned &vendorId,
                                      unsigned &productId)
{
    dovGrpc::GetUsbRuvirStateReply reply;
    const ZemRes result = channel->Exchange(&Stub::GetUsbRuvirState, dovGrpc::Empty(), reply);
    connected = reply.connected();
    inUse = reply.inuse();
    name = FromWire(reply.name());
    vendorId = reply.vendorid();
    productId = reply.productid();
    return result;
}

ZemRes VtGrpcClient::GetUsbRuvirInfo(QString &serialNumber, unsigned &fpgaRevision, unsigned &fpgaBuild,
                                     bool &isPageFactory, bool &isPageGolden)
{
    dovGrpc::GetUsbRuvirInfoReply reply;
    const ZemRes result = channel->Exchange(&Stub::GetUsbRuvirInfo, dovGrpc::Empty(), reply);
    serialNumber = FromWire(reply.serialnumber());
    fpgaRevision = reply.fpgarevision();
    fpgaBuild = reply.fpgabuild();
    isPageFactory = reply.ispagefactory();
    isPageGolden = reply.ispagegolden();
    return result;
}

ZemRes VtGrpcClient::UsbRuvirEventAck(bool attached, bool detached)
{
    dovGrpc::UsbRuvirEventAckRequest request;
    request.set_attached(attached);
    request.set_detached(detached);
    dovGrpc::Empty reply;
    return channel->Exchange(&Stub::UsbRuvirEventAck, request, reply);
}

ZemRes VtGrpcClient::KeepAlive(KeepAliveKind kind)
{
    dovGrpc::KeepAliveRequest request;
    request.set_start(kind == KeepAliveKind::Start);
    request.set_heartbeat(kind == KeepAliveKind::HeartBeat);
    request.set_stop(kind == KeepAliveKind::Stop);
    if (kind == KeepAliveKind::Start) {
        request.set_setmaxdelay(true);
        request.set_maxdelay(30'000); // milliseconds between heartbeats
    }
    dovGrpc::Empty reply;
    return channel->Exchange(&Stub::KeepAlive, request, reply, shortCallLimit);
}

ZemRes VtGrpcClient::ProgramFlash(unsigned target, unsigned address, const QByteArray *image)
{
    if (!channel->stub)
        return ManagementChannel::NotConnected();
    if (!image || image->isEmpty())
        return {};
    GrpcCall call(channel->calls, {});
    const auto stream = channel->stub->ProgramFlash(&call);
    dovGrpc::ProgramFlashRequest request;
    request.set_target(target);
    bool answered = true;
    bool taken = true;
    for (qsizetype offset = 0; taken && offset < image->size(); offset += sliceSize) {
        SetSlice(request, *image, offset);
        request.set_address(address + unsigned(offset));
        dovGrpc::ProgramFlashReply reply;
        answered = stream->Write(request) && stream->Read(&reply);
        taken = answered && reply.success();
    }
    CloseUpload(*stream);
    if (taken)
        return {};
    if (answered)
        return channel->Refusal();
    ZemRes result = channel->LastError();
    return result.HasError() ? result : result += ManagementChannel::NetworkError();
}
