// The appliances that the client knows: finding, adding, removing and recovering them.

#include "applianceclient/commands/vt_cmd_connection.h"
#include "applianceclient/director/vt_emergency_discovery.h"
#include "applianceclient/director/vt_emergency_restart.h"
#include "applianceclient/discovery/vt_discovery.h"
#include "applianceclient/discovery/vt_vantel_version.h"
#include "applianceclient/explained.h"
#include "applianceclient/vantel_client.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/work_stop.h"

void VantelClient::DiscoverServers(bool recovery, bool forwardLog)
{
    if (ending.stop_requested())
        return;
    const auto run = [&](auto &discovery, auto signal, auto ownSignal, auto... arguments) {
        connect(&discovery, signal, this, ownSignal, Qt::DirectConnection);
        if (forwardLog)
            connect(&discovery, &LoggingQObject::Log, this, &VantelClient::Log, Qt::DirectConnection);
        discovery.Run(arguments...);
    };
    if (recovery) {
        VtEmergencyDiscovery discovery(&cfg, nullptr);
        run(discovery, &VtEmergencyDiscovery::DiscoveredServer, &VantelClient::DiscoveredServer);
    } else {
        VtDiscovery discovery(&cfg, nullptr);
        std::stop_source cancel;
        const auto stop = [&cancel] { cancel.request_stop(); };
        const std::stop_callback onEnd(ending.get_token(), stop);
        const std::stop_callback onAbort(WorkStop(), stop);
        run(discovery, &VtDiscovery::DiscoveredServer, &VantelClient::DiscoveredServerLink,
            cancel.get_token());
    }
}

QString VantelClient::GetInitState(const VtCfgNic &nic, bool &implemented)
{
    if (!nic.getOnline() || !nic.getAccessible())
        return "Not accessible.";
    QString message;
    bool timedOut = false, upAndRunning = false;
    VtVantelInitState(ending.get_token())
        .GetInitState(nic.getAddress(), implemented, timedOut, message, upAndRunning);
    return message;
}

/// Asks the windows to list the appliances anew.
static VtCmd *ListUpdate(bool scanNetwork)
{
    auto *cmd = new VtCmdVantelAddRemove(ZemCmd::GuiThread);
    cmd->setUpdateUi(true);
    cmd->setScanNetwork(scanNetwork);
    return cmd;
}

ZemRes VantelClient::SaveCfg()
{
    ZemRes result;
    result.AddErr(WriteClientCfg());
    return result;
}

ZemRes VantelClient::VantelAdd(const QHostAddress &address)
{
    {
        const VtCfgLock lock;
        VtCfgVantel *vantel = cfg.GetVantel(address);
        if (!vantel) {
            vantel = cfg.AddVantel(std::make_unique<VtCfgVantel>());
            vantel->AddNic(std::make_unique<VtCfgNic>(vantel), false)->setAddress(address);
        }
        VtCfgNic *nic = vantel->GetNic(address);
        nic->AddLink(std::make_unique<VtCfgLink>(nic), true);
    }
    Reported(SaveCfg()); // the appliance is there for this run all the same
    VtCmdSlot(ListUpdate(true));
    return {};
}

ZemRes VantelClient::VantelRemoveConnection(VtCfgLink *link)
{
    if (link->getVantelConnected())
        return ZemErrCodes::Failure(ZemErrCodes::RemoveWhileConnected);
    cfg.DeleteLink(link);
    Reported(SaveCfg());
    VtCmdSlot(ListUpdate(false));
    return {};
}

void VantelClient::ShowWindow(const std::function<void()> &show)
{
    RunInGuiThread([&] {
        if (!ending.stop_requested())
            show();
    });
}

void VantelClient::ShowVantelAddDialog()
{
    if (windows.addDialog)
        ShowWindow(windows.addDialog);
}

ZemRes VantelClient::ShowVantelRemoveConnectionDialog(VtCfgLink *link)
{
    if (link->getVantelConnected())
        return ZemErrCodes::Failure(ZemErrCodes::RemoveWhileConnected);
    ShowWindow([&] {
        const QString question =
            tr("Remove connection to Vantel '%1' on IP address %2 ?")
                .arg(NameOf(link->getCfgVantel()), link->getCfgNic()->getAddress().toString());
        if (ZemMsgBox::question(nullptr, question) != QMessageBox::Yes)
            return;
        auto *cmd = new VtCmdVantelAddRemove(ZemCmd::GuiThread);
        cmd->setRemoveVantelConnection(true);
        cmd->setCfgLink(link);
        VtCmdSlot(cmd);
    });
    return {};
}

ZemRes VantelClient::CheckReachable(const VtCfgLink *link)
{
    if (!link->getCfgNic()->getOnline())
        return ZemErrCodes::Failure(ZemErrCodes::VantelOffline);
    if (!link->getCfgNic()->getAccessible())
        return ZemErrCodes::Failure(ZemErrCodes::VantelNotAccessible);
    return {};
}

ZemRes VantelClient::CheckVersion(const VtCfgLink *link)
{
    VtVantelVersion check(ending.get_token());
    connect(&check, &VtVantelVersion::Log, this, &VantelClient::Log, Qt::DirectConnection);
    ZemResV<bool> result = check.ValidVantel(link);
    if (!result.getValue() && !result.HasError())
        result.AddErr(ZemErrCodes::VersionMismatch, check.getNotMatchingMsg(), ZemResErr::Error, true, false);
    return result;
}

ZemRes VantelClient::ShowVantelConnectionDialog(VtCfgLink *link)
{
    ZemRes result = CheckReachable(link);
    if (!result.HasError())
        result += CheckVersion(link);
    if (!result.HasError() && windows.connectionDialog)
        ShowWindow([&] { windows.connectionDialog(link); });
    return result;
}

void VantelClient::ShowAdminPanel(VtCfgLink *link)
{
    if (windows.adminPanel)
        ShowWindow([&] { windows.adminPanel(link); });
}

ZemRes VantelClient::HandleVantelIrq(const QHostAddress &address, quint32 port, quint32 source)
{
    emit Log(tr("Received IRQ from Vantel %1 or port %2 with source %3.")
                 .arg(address.toString())
                 .arg(port)
                 .arg(source));
    emit Log(tr("IRQs are not handled yet."), ZemLog::Warning);
    return {};
}

static ZemRes Recover(VantelClient *client, VtEmergencyRestart::RestartType type, const QHostAddress &address,
                      int delay, const QString &userName, const QByteArray &password, std::stop_token cancel)
{
    VtEmergencyRestart restart(nullptr);
    QObject::connect(&restart, &VtEmergencyRestart::Log, client, &VantelClient::Log, Qt::DirectConnection);
    restart.setRestartType(type);
    restart.setAddress(address);
    restart.setDelay(delay);
    restart.setUserName(userName);
    restart.setPassword(password);
    std::stop_source either;
    const auto stop = [&either] { either.request_stop(); };
    const std::stop_callback byCaller(cancel, stop), byShutDown(client->getShutDownToken(), stop);
    return restart.Run(either.get_token());
}

ZemRes VantelClient::Restart(const QHostAddress &address, int delay, const QString &userName,
                             const QByteArray &password, std::stop_token cancel)
{
    return Recover(this, VtEmergencyRestart::RestartSoftware, address, delay, userName, password, cancel);
}

ZemRes VantelClient::Reboot(const QHostAddress &address, int delay, const QString &userName,
                            const QByteArray &password, std::stop_token cancel)
{
    return Recover(this, VtEmergencyRestart::Reboot, address, delay, userName, password, cancel);
}

ZemRes VantelClient::Shutdown(const QHostAddress &address, int delay, const QString &userName,
                              const QByteArray &password, std::stop_token cancel)
{
    return Recover(this, VtEmergencyRestart::Shutdown, address, delay, userName, password, cancel);
}
