#include "applianceclient/engine/vt_cmd_handler_main.h"

#include "applianceclient/commands/vt_cmd_connection.h"
#include "applianceclient/commands/vt_cmd_events.h"
#include "applianceclient/commands/vt_cmd_files.h"
#include "applianceclient/commands/vt_cmd_ibert.h"
#include "applianceclient/commands/vt_cmd_probe.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/commands/vt_cmd_users.h"
#include "applianceclient/vantel_client.h"
#include "capturetypes/zem_err_codes.h"

/// For a command that lacks a record, a place for its answer, or a flag that is known here.
static ZemRes Incomplete()
{
    ZemRes result;
    result.AddErr("The command for the Vantel is incomplete.", ZemResErr::Error, false);
    return result;
}

/// Null when the command has no link.
static VtCfgVantel *VantelOf(const VtCmdVantel &cmd)
{
    return cmd.getCfgLink() ? cmd.getCfgLink()->getCfgVantel() : nullptr;
}

/// Writes the number, or tells the codes of the failure in the words of the error table.
template <typename Number>
static ZemRes Answer(const ZemResV<Number> &asked, Number *reply)
{
    if (!reply)
        return Incomplete();
    ZemRes result;
    if (!asked.HasError())
        *reply = asked.getValue();
    for (qsizetype i = 0; asked.HasError() && i < asked.ErrCount(); ++i)
        result.AddErr(asked.ErrAt(i).getErr());
    return result;
}

void VtCmdHandlerMain::Handle(ZemCmd *cmd)
{
    if (cmd->getHandled())
        return;
    if (const Outcome outcome = Dispatch(cmd)) {
        cmd->setRes(*outcome);
        cmd->setHandled(true);
    }
}

VtCmdHandlerMain::Outcome VtCmdHandlerMain::Dispatch(ZemCmd *cmd)
{
    if (const auto *discover = dynamic_cast<VtCmdDiscoverServers *>(cmd)) {
        client->DiscoverServers(discover->getEmergency(), discover->getEnableLogging());
        return ZemRes();
    }
    if (cmd->getType() == VtCmd::ClientConfigWrite) {
        cmd->setRes(client->WriteClientCfg());
        return ZemRes();
    }
    if (const auto *connection = dynamic_cast<VtCmdVantelConnection *>(cmd))
        return HandleVantelConnection(*connection);
    if (const auto *addRemove = dynamic_cast<VtCmdVantelAddRemove *>(cmd))
        return HandleVantelAddRemove(*addRemove);
    if (const auto *nic = dynamic_cast<VtCmdVantelNicManagement *>(cmd); nic && nic->getChangeNicAddress())
        return !nic->getCfgNic()
                   ? Incomplete()
                   : client->SetNicAddress(nic->getCfgLink(), nic->getCfgNic(), nic->getNewIpAddress(),
                                           nic->getNewSubnetMask(), nic->getNewGateway());
    if (const auto *irq = dynamic_cast<VtCmdVantelIrq *>(cmd))
        return client->HandleVantelIrq(irq->getIpAddress(), irq->getPortNr(), irq->getIrqSource());
    if (const auto *message = dynamic_cast<VtCmdHwUnitMsg *>(cmd))
        return HandleHwUnitMsg(*message);
    if (const auto *ip = dynamic_cast<VtCmdIpConnection *>(cmd);
        ip && (ip->getConnect() || ip->getDisconnect()))
        return ZemRes();
    if (const auto *users = dynamic_cast<VtCmdUsersManagement *>(cmd))
        return HandleUsersManagement(*users);
    if (const auto *console = dynamic_cast<VtCmdStartAdminConsole *>(cmd))
        return HandleStartAdminConsole(*console);
    if (auto *files = dynamic_cast<VtCmdFileManagement *>(cmd))
        return HandleFileManagement(*files);
    if (Outcome outcome = DispatchSessions(cmd))
        return outcome;
    return DispatchHardware(cmd);
}

VtCmdHandlerMain::Outcome VtCmdHandlerMain::DispatchSessions(ZemCmd *cmd)
{
    if (const auto *connection = dynamic_cast<VtCmdSessionConnection *>(cmd))
        return HandleSessionConnection(*connection);
    if (const auto *update = dynamic_cast<VtCmdSessionUpdate *>(cmd))
        return HandleSessionUpdate(*update);
    if (const auto *count = dynamic_cast<VtCmdSessionCount *>(cmd))
        return Answer(client->SessionCount(VantelOf(*count)), count->getCount());
    if (const auto *info = dynamic_cast<VtCmdSessionGetInfo *>(cmd))
        return HandleSessionGetInfo(*info);
    if (const auto *addRemove = dynamic_cast<VtCmdSessionAddRemove *>(cmd))
        return HandleSessionAddRemove(*addRemove);
    if (const auto *uuid = dynamic_cast<VtCmdSessionNewUuid *>(cmd))
        return Answer(client->SessionNewUuid(VantelOf(*uuid)), uuid->getNewUuid());
    if (const auto *all = dynamic_cast<VtCmdSessionsInfoForVantel *>(cmd))
        return all->getCfgVantel() ? client->SessionsInfoForVantel(all->getCfgVantel()) : Incomplete();
    return {};
}

VtCmdHandlerMain::Outcome VtCmdHandlerMain::DispatchHardware(ZemCmd *cmd)
{
    if (const auto *alive = dynamic_cast<VtCmdKeepAlive *>(cmd))
        return client->KeepAlive(alive->getCfgLink(), alive->getKind());
    if (const auto *ibert = dynamic_cast<VtCmdIbert *>(cmd))
        return HandleIbert(*ibert);
    if (const auto *scan = dynamic_cast<VtCmdEyeScan *>(cmd))
        return HandleEyeScan(*scan);
    if (auto *values = dynamic_cast<VtCmdEyeScanValue *>(cmd))
        return HandleEyeScanValue(*values);
    if (const auto *ack = dynamic_cast<VtCmdUsbRuvirEventAck *>(cmd))
        return client->UsbRuvirEventAck(ack->getCfgLink(), ack->getAttached(), ack->getDetached());
    if (const auto *state = dynamic_cast<VtCmdGetUsbRuvirState *>(cmd))
        return HandleGetUsbRuvirState(*state);
    if (const auto *info = dynamic_cast<VtCmdGetUsbRuvirInfo *>(cmd))
        return HandleGetUsbRuvirInfo(*info);
    if (const auto *flash = dynamic_cast<VtCmdProgramFlash *>(cmd))
        return client->ProgramFlash(flash->getCfgLink(), flash->getTarget(), flash->getOffset(),
                                    flash->getData());
    return {};
}

VtCmdHandlerMain::Outcome VtCmdHandlerMain::HandleVantelConnection(const VtCmdVantelConnection &cmd)
{
    VtCfgLink *link = cmd.getCfgLink();
    if (cmd.getDisconnectUser() && cmd.getCloseClient()) {
        emit ReqAppClose();
        return ZemRes();
    }
    if (cmd.getShowConnectionDialog())
        return link ? client->ShowVantelConnectionDialog(link) : Incomplete();
    if (cmd.getConnectUser()) {
        ZemRes result = link ? client->ConnectUser(link) : Incomplete();
        if (result.HasError())
            return result;
        result += CheckCredentials(link->getCfgVantel(), link->getUserName(),
                                   cmd.getAdminConnection() ? VtCfgUser::Administrator : VtCfgUser::Standard);
        return result.HasError() ? result += client->DisconnectUser(link) : result;
    }
    if (cmd.getMsgStreamFailure())
        return link ? client->DisconnectLostUser(link) : Incomplete();
    if (cmd.getDisconnectUser()) {
        // Who doesn't answer this gets only a short farewell, as all do at the program's end.
        if (!client->getShutDownToken().stop_requested())
            client->KeepAlive(link, KeepAliveKind::HeartBeat);
        return link ? client->DisconnectUser(link) : Incomplete();
    }
    return {};
}

ZemRes VtCmdHandlerMain::CheckCredentials(VtCfgVantel *vantel, const QString &userName, VtCfgUser::Role role)
{
    ZemRes result = client->GetUsersInfo(vantel);
    if (result.HasError())
        return result;
    const VtCfgUser *account = vantel->GetUser(userName);
    if (!account)
        result.AddErr(ZemErrCodes::NoSuchAccount);
    else if (role == VtCfgUser::Administrator && account->getRole() != VtCfgUser::Administrator)
        result += ZemErrCodes::PlainFailure(
            ZemErrCodes::AdministratorRequired,
            tr("Administrator credentials are required, but user '%1' is a standard user.").arg(userName),
            true);
    return result;
}

VtCmdHandlerMain::Outcome VtCmdHandlerMain::HandleVantelAddRemove(const VtCmdVantelAddRemove &cmd)
{
    VtCfgLink *link = cmd.getCfgLink();
    if (cmd.getShowAddVantelDialog()) {
        client->ShowVantelAddDialog();
        return ZemRes();
    }
    if (cmd.getAddVantel())
        return cmd.getAddress().isNull() ? Incomplete() : client->VantelAdd(cmd.getAddress());
    if (cmd.getShowRemoveVantelConnectionDialog())
        return link ? client->ShowVantelRemoveConnectionDialog(link) : Incomplete();
    if (cmd.getRemoveVantelConnection())
        return link ? client->VantelRemoveConnection(link) : Incomplete();
    return {};
}

VtCmdHandlerMain::Outcome VtCmdHandlerMain::HandleHwUnitMsg(const VtCmdHwUnitMsg &cmd)
{
    static const QHash<quint32, ZemLog::MessageType> logTypes{
        {VtCmdHwUnitMsg::Information, ZemLog::Info}, {VtCmdHwUnitMsg::Warning, ZemLog::Warning},
        {VtCmdHwUnitMsg::Error, ZemLog::Error},      {VtCmdHwUnitMsg::CriticalError, ZemLog::CriticalError},
        {VtCmdHwUnitMsg::Debug, ZemLog::Debug},
    };
    QString text = cmd.getMessage();
    if (!logTypes.contains(cmd.getType()))
        text.prepend(tr("Received unknown message format Id '%1'.\n").arg(quint32(cmd.getType())));
    const QString code = QString::asprintf("0x%08x", cmd.getErrCode());
    if (!text.contains(code))
        text += QString(" (%1).").arg(code);
    emit Log("(hw) : " + text.replace("\n", "\n(hw) : "),
             logTypes.value(cmd.getType(), ZemLog::CriticalError), false);
    return {};
}

VtCmdHandlerMain::Outcome VtCmdHandlerMain::HandleStartAdminConsole(const VtCmdVantel &cmd)
{
    if (!cmd.getCfgLink())
        return Incomplete();
    // The engine goes on meanwhile: the panel needs it.
    QMetaObject::invokeMethod(
        this, [this, link = cmd.getCfgLink()] { client->ShowAdminPanel(link); }, Qt::QueuedConnection);
    return {};
}

ZemRes VtCmdHandlerMain::HandleUsersManagement(const VtCmdUsersManagement &cmd)
{
    VtCfgVantel *vantel = cmd.getCfgVantel();
    const VtCfgUser *account = cmd.getNewCfgUser();
    if (cmd.getGetUsersInfo())
        return client->GetUsersInfo(vantel);
    if (cmd.getAddUser())
        return account ? client->AddUser(vantel, account) : Incomplete();
    if (cmd.getEditUser())
        return account ? client->EditUser(vantel, account) : Incomplete();
    if (cmd.getDeleteUser())
        return cmd.getCfgUser() ? client->DeleteUser(vantel, cmd.getCfgUser()) : Incomplete();
    if (cmd.getChangePassword())
        return account ? client->ChangePassword(vantel, account, cmd.getNewPassword()) : Incomplete();
    return Incomplete();
}

ZemRes VtCmdHandlerMain::HandleFileManagement(VtCmdFileManagement &cmd)
{
    VtCfgLink *link = cmd.getCfgLink();
    if (cmd.getGetDiskUsage())
        return HandleDiskUsage(cmd);
    if (cmd.getGetFiles())
        return cmd.getFileList() ? client->GetFolderInfo(link, cmd.getSrcFolder(), *cmd.getFileList())
                                 : Incomplete();
    if (cmd.getDownloadFile())
        return HandleDownloadFile(cmd);
    if (cmd.getDownloadFileAbort())
        return client->DownloadFileAbort(link);
    if (cmd.getDeleteFile())
        return client->RemoveFile(link, cmd.getFileName());
    return Incomplete();
}

ZemRes VtCmdHandlerMain::HandleDiskUsage(VtCmdFileManagement &cmd)
{
    qint64 size = 0, used = 0, free = 0;
    qint8 usage = 0;
    const ZemRes result = client->DiskUsage(cmd.getCfgLink(), size, used, free, usage);
    return result.HasError() || cmd.setDiskUsageValues(size, used, free, usage) ? result : Incomplete();
}

ZemRes VtCmdHandlerMain::HandleDownloadFile(const VtCmdFileManagement &cmd)
{
    QMetaObject::Connection progress;
    if (VtCmdProgressProxy *proxy = cmd.getProgressProxy())
        progress = connect(client, &VantelClient::Progress, proxy, &VtCmdProgressProxy::ProgressSlot);
    const ZemRes result = client->DownloadFile(cmd.getCfgLink(), cmd.getFileName(), cmd.getDstFolder(),
                                               cmd.getKeepHierarchy(), cmd.getDownloadFileAborted());
    disconnect(progress);
    return result;
}

VtCmdHandlerMain::Outcome VtCmdHandlerMain::HandleSessionConnection(const VtCmdSessionConnection &cmd)
{
    VtCfgLink *link = cmd.getCfgLink();
    const bool take = cmd.getConnect() || cmd.getConnectForIbert();
    if (!take && !cmd.getReconnect() && !cmd.getDisconnect() && !cmd.getDisconnectForce())
        return {};
    if (!link)
        return Incomplete();
    if (take || cmd.getReconnect()) {
        QString folder;
        const ZemRes result =
            take ? client->ConnectSession(link, cmd.getUuid(), cmd.getConnectForIbert(), folder)
                 : client->ReconnectSession(link, cmd.getUuid(), folder);
        if (cmd.getVantelTargetFolder())
            *cmd.getVantelTargetFolder() = folder;
        return result;
    }

    const ZemRes result =
        client->DisconnectSession(link, cmd.getUuid(), cmd.getDisconnectForce(), cmd.getCloseClient());
    if (result.HasError() && result.ErrAt(0).getErr() == ZemErrCodes::SessionInUse)
        emit Log(
            tr("Failed to close the session because it is owned by another user. Closing sessions of other "
               "users is only allowed in the administration panel."),
            ZemLog::Error, true);
    return result;
}

ZemRes VtCmdHandlerMain::HandleSessionUpdate(const VtCmdSessionUpdate &cmd)
{
    return cmd.getSession() ? client->SessionUpdate(VantelOf(cmd), cmd.getSession()) : Incomplete();
}

ZemRes VtCmdHandlerMain::HandleSessionGetInfo(const VtCmdSessionGetInfo &cmd)
{
    VtCfgSession *session = cmd.getVtCfgSession();
    if (session && cmd.getByIndex())
        return client->GetSessionInfoByIndex(VantelOf(cmd), cmd.getIndex(), *session);
    if (session && cmd.getByUuid())
        return client->GetSessionInfoByUuid(VantelOf(cmd), cmd.getUuid(), *session);
    return Incomplete();
}

ZemRes VtCmdHandlerMain::HandleSessionAddRemove(const VtCmdSessionAddRemove &cmd)
{
    if (!cmd.getAddSession() && !cmd.getRemoveSesion())
        return {};
    return cmd.getSession() ? client->AddRemoveSession(cmd.getAddSession(), VantelOf(cmd), cmd.getSession())
                            : Incomplete();
}

ZemRes VtCmdHandlerMain::HandleIbert(const VtCmdIbert &cmd)
{
    if (cmd.getConfigIbert())
        return client->ConfigIbert(cmd.getCfgLink(), *cmd.getConfigIbert());
    if (VsCmdControlIbert *control = cmd.getControlIbert())
        return control->getIbertControl() ? client->ControlIbert(cmd.getCfgLink(), *control) : Incomplete();
    if (!cmd.getIbertState())
        return {};
    return cmd.getVsIbertState()
               ? client->ReqIbertState(cmd.getCfgLink(), *cmd.getIbertState(), *cmd.getVsIbertState())
               : Incomplete();
}

ZemRes VtCmdHandlerMain::HandleEyeScan(const VtCmdEyeScan &cmd)
{
    return cmd.getEyeScanControl() ? client->EyeScanControl(cmd.getCfgLink(), *cmd.getEyeScanControl())
                                   : Incomplete();
}

ZemRes VtCmdHandlerMain::HandleEyeScanValue(VtCmdEyeScanValue &cmd)
{
    EyeScanProxy *proxy = cmd.getEyeScanProxy();
    if (!proxy)
        return Incomplete();
    cmd.setEyeScanProxy(nullptr); // its owner may delete it before this command is gone
    return eyeScans.AddChannel(proxy, [this, proxy, link = cmd.getCfgLink(),
                                       channel = cmd.getChannelIndex()](std::stop_token cancel) {
        return client->EyeScanValue(link, channel, proxy, cancel);
    });
}

ZemRes VtCmdHandlerMain::HandleGetUsbRuvirState(const VtCmdGetUsbRuvirState &cmd)
{
    if (!cmd.getConnected() || !cmd.getInUse() || !cmd.getName() || !cmd.getVendorId() || !cmd.getProductId())
        return Incomplete();
    return client->GetUsbRuvirState(cmd.getCfgLink(), *cmd.getConnected(), *cmd.getInUse(), *cmd.getName(),
                                    *cmd.getVendorId(), *cmd.getProductId());
}

ZemRes VtCmdHandlerMain::HandleGetUsbRuvirInfo(const VtCmdGetUsbRuvirInfo &cmd)
{
    if (!cmd.getSerialNumber() || !cmd.getFpgaRevision() || !cmd.getFpgaBuild() || !cmd.getIsPageFactory() ||
        !cmd.getIsPageGolden())
        return Incomplete();
    return client->GetUsbRuvirInfo(cmd.getCfgLink(), *cmd.getSerialNumber(), *cmd.getFpgaRevision(),
                                   *cmd.getFpgaBuild(), *cmd.getIsPageFactory(), *cmd.getIsPageGolden());
}
