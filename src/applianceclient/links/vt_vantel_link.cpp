// The link's channels, its login, and the way of its events.

#include "applianceclient/links/vt_vantel_link.h"

#include "applianceclient/commands/vt_cmd_connection.h"
#include "applianceclient/commands/vt_cmd_events.h"
#include "applianceclient/engine/vt_cmd_handler_vantel.h"
#include "applianceclient/links/port_owner.h"
#include "applianceclient/records/vt_cfg.h"
#include "applianceclient/records/vt_user_accounts.h"
#include "applianceclient/transport/vt_grpc_irq_handler.h"
#include "foundation/system/probe_server.h"

#include <QMetaMethod>
#include <thread>

namespace
{

constexpr unsigned managementPort = 5000;

// The appliance answers an address change before it moves, and is then given time to do so.
constexpr int moveDelay = 100;
constexpr std::chrono::milliseconds moveTime(200);

} // namespace

VtVantelLink::VtVantelLink(VantelClient *client, VtCfgLink *cfg, LoggingQObject *parent)
    : LoggingQObject(parent), cfg(cfg), cmdHandler(std::make_unique<VtCmdHandlerVantel>(client, cfg, nullptr))
{
}

VtVantelLink::~VtVantelLink()
{
    // A caller may have held a stopped link for long; the record may be another link's by now.
    if (control)
        Stop();
}

QString VtVantelLink::VantelSerialNr() const { return cfg->getCfgVantel()->getSerialNr(); }

QHostAddress VtVantelLink::Address() const { return cfg->getCfgNic()->getAddress(); }

bool VtVantelLink::IsStarted() const
{
    const std::lock_guard lock(mutex);
    return started;
}

VtCfgUser VtVantelLink::Login() const
{
    const std::lock_guard lock(mutex);
    return login;
}

VtVantelLink::Channel VtVantelLink::NewChannel()
{
    const auto channel = std::make_shared<VtGrpcClient>();
    connect(channel.get(), &VtGrpcClient::Log, this, &VtVantelLink::Log, Qt::DirectConnection);
    connect(channel.get(), &VtGrpcClient::VtCmdSignal, this, &VtVantelLink::PassEventOn,
            Qt::DirectConnection);
    connect(channel.get(), &VtGrpcClient::SdfExportProgress, this, &VtVantelLink::SdfExportProgress,
            Qt::DirectConnection);
    connect(channel.get(), &VtGrpcClient::Progress, this, &VtVantelLink::Progress, Qt::DirectConnection);

    const std::lock_guard lock(mutex);
    channel->CancelCalls(shutDownDeadline);
    channels.removeIf([](const std::weak_ptr<VtGrpcClient> &old) { return old.expired(); });
    channels.append(channel);
    return channel;
}

ZemRes VtVantelLink::StartChannel(VtGrpcClient &channel) const
{
    ZemRes result;
    if (Address() == QHostAddress(ProbeServer::Address()))
        result += RefuseForeignServer(Address(), managementPort);
    return result.HasError() ? result : result += channel.Start(Address(), managementPort);
}

void VtVantelLink::BeginShutDown(QDeadlineTimer deadline)
{
    const std::lock_guard lock(mutex);
    shutDownDeadline = std::min(shutDownDeadline, deadline);
    for (const std::weak_ptr<VtGrpcClient> &known : std::as_const(channels)) {
        if (const Channel channel = known.lock())
            channel->CancelCalls(deadline);
    }
}

ZemRes VtVantelLink::Start()
{
    if (IsStarted())
        return {};
    Stop(); // what a failed attempt has left

    VtCfgUser account;
    ZemRes result = ReadLogin(account);
    if (result.HasError())
        return result;
    cfg->setPassword(account.getPassword());

    const Channel channel = NewChannel();
    result += StartChannel(*channel);
    if (result.HasError())
        return result;
    {
        const std::lock_guard lock(mutex);
        control = channel;
    }
    result += ConnectUser(account);

    bool implemented = false;
    const ZemRes stream = StartMsgChannel(implemented);
    if (!result.HasError())
        result += implemented ? stream : StartGrpcIrq();
    if (result.HasError())
        return result += StopEvents();
    cfg->setVantelConnected(true);
    const std::lock_guard lock(mutex);
    started = true;
    return result;
}

ZemRes VtVantelLink::Stop()
{
    Channel channel;
    {
        const std::lock_guard lock(mutex);
        started = false;
        channel = control;
    }
    ZemRes result;
    if (channel) {
        for (const unsigned session : getSessions())
            CloseCapture(session);
        channel->CancelCalls();
        result += StopEvents();
        result += channel->DisconnectUser(cfg->getUuid());
        channel->Stop();
        const std::lock_guard lock(mutex);
        control.reset();
    }
    cfg->setVantelConnected(false);
    return result;
}

ZemRes VtVantelLink::ReadLogin(VtCfgUser &account) const
{
    account = VtCfgUser(cfg->getUserName(), cfg->getPassword());
    if (!account.getPassword().isEmpty())
        return {};
    VtUserAccounts store(VantelSerialNr());
    ZemRes result = store.Read();
    if (result.HasError())
        return result;
    const ZemResV<VtCfgUser *> stored = store.GetAccount(account.getUserName());
    if (!stored.HasError())
        account.setPassword(stored.getValue()->getPassword());
    return result += stored;
}

ZemRes VtVantelLink::ConnectUser(VtCfgUser account)
{
    const QString name = account.getUserName();
    const ZemResV<unsigned> connected =
        Control()->ConnectUser(name, account.getPassword(), Address(), managementPort);
    cfg->setUuid(connected.getValue());
    if (connected.HasError())
        return connected;

    VtCfgUser details;
    ZemRes result = Control()->GetUserInfo(name, details);
    if (result.HasError())
        return result;
    account.UpdateDetails(details);
    {
        const std::lock_guard lock(mutex);
        login = account;
    }
    StoreLogin(account);
    return result;
}

ZemResV<bool> VtVantelLink::CheckChangedLogin()
{
    const VtCfgUser former = Login();
    VtCfgUser wanted(cfg->getUserName(), cfg->getPassword());
    ZemResV<bool> result;
    result += ReadLogin(wanted);
    if (wanted.getUserName() == former.getUserName() && wanted.getPassword() == former.getPassword())
        return result;

    const Channel trial = NewChannel();
    if (!result.HasError())
        result += StartChannel(*trial);
    if (!result.HasError()) {
        const ZemResV<unsigned> tried =
            trial->ConnectUser(wanted.getUserName(), wanted.getPassword(), Address(), managementPort);
        if (!tried.HasError())
            trial->DisconnectUser(tried.getValue());
        result += tried;
    }
    if (result.HasError()) {
        const VtCfgLock lock;
        cfg->setUserName(former.getUserName());
        cfg->setPassword(former.getPassword());
        cfg->setRole(former.getRole());
    }
    result.setValue(!result.HasError());
    return result;
}

ZemRes VtVantelLink::StartMsgChannel(bool &implemented)
{
    unsigned port = 0;
    const ZemRes result = Control()->EnableMsgChannel(true, &implemented, &port);
    if (implemented && !result.HasError())
        cfg->setClientIrqPort(port);
    return result;
}

ZemRes VtVantelLink::StartGrpcIrq()
{
    auto server = std::make_unique<VtGrpcIrqHandler>();
    connect(server.get(), &VtGrpcIrqHandler::Log, this, &VtVantelLink::Log, Qt::DirectConnection);
    connect(server.get(), &VtGrpcIrqHandler::VtCmdSignal, this, &VtVantelLink::PassEventOn,
            Qt::DirectConnection);
    unsigned port = 0;
    const ZemRes result = server->Start(port);
    cfg->setClientIrqPort(port);
    if (result.HasError())
        return result;
    irqHandler = std::move(server);
    return Control()->EnableIrqChannel(true, port);
}

ZemRes VtVantelLink::StopEvents()
{
    ZemRes result;
    if (irqHandler)
        result += Control()->EnableIrqChannel(false, irqHandler->getPortNr());
    irqHandler.reset();
    return result += Control()->EnableMsgChannel(false);
}

void VtVantelLink::PassEventOn(VtCmd *command)
{
    if (command->getType() == VtCmd::VantelConnection) {
        auto *connection = static_cast<VtCmdVantelConnection *>(command);
        connection->setCfgLink(cfg);
        if (connection->getDisconnectUser()) {
            cfg->setEndedSessions(getSessions());
            emit Log((connection->getCloseClient() ? tr("Vantel '%1' has asked this program to close.")
                                                   : tr("Vantel '%1' has asked this program to disconnect."))
                         .arg(cfg->getCfgVantel()->getName()),
                     ZemLog::Warning);
        }
    }
    if (auto *news = dynamic_cast<VtCmdCoreNews *>(command); news && cfg) {
        const VtCfgLock lock;
        news->setSerialNr(cfg->getCfgVantel()->getSerialNr());
    }
    if (isSignalConnected(QMetaMethod::fromSignal(&VtVantelLink::VtCmdSignal)))
        emit VtCmdSignal(command);
    else
        delete command;
}

ZemRes VtVantelLink::SetNicAddress(VtCfgNic *nic, const QHostAddress &address, const QHostAddress &subnet,
                                   const QHostAddress &gateway)
{
    emit Log(tr("Changing IP address for NIC %1 to %2, subnet to %3 and geteway to %4...")
                 .arg(nic->getName(), address.toString(), subnet.toString(), gateway.toString()));
    const bool own = nic == cfg->getCfgNic();
    ZemRes result = Control()->SetNicAddress(*nic, address, subnet, gateway, own ? moveDelay : 0);
    if (!result.HasError()) {
        {
            const VtCfgLock lock;
            nic->setAddress(address);
            nic->setSubnet(subnet);
            nic->setGateway(gateway);
        }
        if (own)
            result += FollowToNewAddress();
    }
    emit Log(tr("Done"));
    return result;
}

ZemRes VtVantelLink::FollowToNewAddress()
{
    // The appliance may have moved already, and then misses the farewell.
    if (ZemRes stopped = Stop(); stopped.HasError())
        emit Log(stopped.getErrMsgs(true), ZemLog::Warning);
    std::this_thread::sleep_for(moveTime);
    const ZemRes result = Start();
    if (result.HasError())
        Stop();
    return result;
}
