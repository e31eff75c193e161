#include "app/main_window.h"
#include "app/status_indicators.h"
#include "applianceclient/vantel_client.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/work_for.h"

#include <QGuiApplication>
#include <QMessageBox>
#include <QStackedWidget>

static void SetStatus(VolatileKey<bool> key, bool value)
{
    AppVolatileSettings::GetInstance()->SetValue(key, value);
}

static QString UsbDevice(const QString &name, quint32 vendorId, quint32 productId)
{
    return QString(" (name : %1, vendorId : 0x%2, productId : 0x%3)")
        .arg(name)
        .arg(vendorId, 8, 16, QChar('0'))
        .arg(productId, 8, 16, QChar('0'));
}

VtCfg *MainWindow::ClientCfg() const { return neighbours.vantelIntf.getVantelClient()->getVtCfg(); }

/// To which the open project goes; null without a session.
const VtCfgLogicalUnit *MainWindow::UsedLogicalUnit() const
{
    const VtCfgLink *const link = neighbours.vantelConnection.ProjectLink();
    const VtCfgSession *const session = link ? link->HeldSession() : nullptr;
    return session ? session->LogicalUnitByIndex(0) : nullptr;
}

void MainWindow::SetRuvirConnected(bool connected)
{
    SetStatus(VolatileKeys::RuvirConnected, connected);
    statusIndicators->SetRuvirConnected(connected);
}

void MainWindow::SetFpgaConnected(bool connected)
{
    if (!connected)
        coreInFpga.LinkIsDown();
    SetStatus(VolatileKeys::IpConnected, connected);
    statusIndicators->SetFpgaConnected(connected);
}

void MainWindow::SetValidIp(bool valid)
{
    SetStatus(VolatileKeys::IpValidId, valid);
    AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::IpMismatch, coreInFpga.Mismatch());
    statusIndicators->SetValidIp(valid);
}

void MainWindow::VantelConnected(bool connected)
{
    SetStatus(VolatileKeys::VantelConnected, connected);
    statusIndicators->SetVantelConnected(connected);
    if (!neighbours.vantelIntf.getLocalServer()) {
        // An appliance has its probe built in.
        SetRuvirConnected(connected);
        SetStatus(VolatileKeys::RuvirUsed, connected);
        statusIndicators->SetRuvirUsed(connected);
    }
    for (const VtCfgVantel *vantel : ClientCfg()->getVantels())
        if (std::ranges::none_of(vantel->getLinks(), &VtCfgLink::getVantelConnected))
            neighbours.designDebugging.CloseWavesOn(vantel->getSerialNr());
    UpdateButtonsAndMenus();
}

void MainWindow::UsbRuvirState(bool connected, bool, const QString &name, quint32 vendorId, quint32 productId)
{
    logWidget->Log(connected ? "Found USB device" + UsbDevice(name, vendorId, productId)
                             : QString("No USB device detected"),
                   ZemLog::Info);
    SetRuvirConnected(connected);
    UpdateButtonsAndMenus();
}

void MainWindow::UsbRuvirEvent(bool attached, bool detached, const QString &name, quint32 vendorId,
                               quint32 productId)
{
    QString text;
    if (attached)
        text += "Attached USB device";
    if (detached)
        text += "Detached USB device";
    logWidget->Log(text + UsbDevice(name, vendorId, productId), ZemLog::Info);
    neighbours.vantelIntf.UsbRuvirEvent(attached, detached);
    if (attached || detached)
        SetRuvirConnected(attached);
    UpdateButtonsAndMenus();
}

/// This is news, and may be old by now: to answer it with a request could close the next project.
void MainWindow::UsbRuvirUsed(bool used)
{
    if (!used)
        PreCloseConnection({}, 0);
    statusIndicators->SetRuvirUsed(AppVolatileSettings::GetInstance()->Value(VolatileKeys::RuvirUsed));
    UpdateButtonsAndMenus();
}

/// Whether a logical unit is that of the session that the project uses. This program may hold others.
bool MainWindow::ConcernsProject(const QString &serialNr, quint32 logicalUnit) const
{
    const CfgDBCaptureUnitSettings *const unit = cfg.DesignDebugging()->CaptureUnitSettingsByIndex(0);
    const CaptureTarget used = unit ? *unit->getCaptureTarget() : CaptureTarget();
    if (serialNr.isEmpty() || used.getDeviceSerialNr().isEmpty())
        return true;
    const VtCfgVantel *const vantel = ClientCfg()->GetVantel(serialNr);
    const auto isOwn = [](const VtCfgSession *session) { return session->getState().IsOwn(); };
    const bool isOnlyOne = !vantel || std::ranges::count_if(vantel->getSessions(), isOwn) < 2;
    return serialNr == used.getDeviceSerialNr() && (isOnlyOne || logicalUnit == used.getLogicalUnit());
}

void MainWindow::PreCloseConnection(const QString &serialNr, quint32 logicalUnit)
{
    if (!ConcernsProject(serialNr, logicalUnit))
        return;
    neighbours.designDebugging.CloseAllRemoteSdfDataBases();
    SetFpgaConnected(false);
    SetValidIp(false);
    statusIndicators->ShowFpgaReconnect(false);
    UpdateDesignDebugging();
}

void MainWindow::IpLinkState(quint32 logicalUnitUuid, bool linkUp, const QString &serialNr)
{
    if (!ConcernsProject(serialNr, logicalUnitUuid))
        return;
    const AppVolatileSettings &status = *AppVolatileSettings::GetInstance();
    const bool wasUp = status.Value(VolatileKeys::IpConnected);
    statusIndicators->ShowFpgaReconnect(!linkUp && !wasUp); // when it stays down
    if (status.Contains(VolatileKeys::IpConnected) && wasUp == linkUp)
        return;
    SetFpgaConnected(linkUp);
    if (!linkUp)
        SetValidIp(false);
    UpdateDesignDebugging();
    EmitLinkChangedMessage(linkUp);
}

void MainWindow::EmitLinkChangedMessage(bool linkUp)
{
    const VtCfgLogicalUnit *const unit = UsedLogicalUnit();
    if (!unit || unit->getConnectorIds().isEmpty())
        return;
    const VtCfgLogicalUnit::ConnectorId connector = unit->getConnectorIds().first();
    neighbours.pythonIntf.SendLinkState(connector.slotNr, connector.connectorNr, linkUp);
}

/// Checks that the debug core in the FPGA is the one that is debugged.
void MainWindow::IpInfo(quint32 logicalUnitUuid, bool matchingIpUuid, const QString &ipUuid,
                        bool ecoCompatible, bool, quint16 ecoId, const QString &projectIpUuid, quint16,
                        const QString &serialNr)
{
    if (!ConcernsProject(serialNr, logicalUnitUuid))
        return;
    coreInFpga.IsReported({ipUuid, ecoId, ecoCompatible, QUuid::fromString(projectIpUuid), matchingIpUuid});
    cfg.States().IsReported({QUuid::fromString(ipUuid), ecoId});
    FollowCoreToDebug();
    SetValidIp(coreInFpga.IsValid());
    if (const QString mismatch = coreInFpga.Mismatch();
        !mismatch.isEmpty() && !cfg.States().HasCoreToFollow())
        ShowNews(mismatch, ZemLog::Error);
    WarnOfUnknownEco();
    if (!ShowsPlan())
        QMetaObject::invokeMethod(this, &MainWindow::DebugWithCoreInFpga, Qt::QueuedConnection);
    UpdateDesignDebugging();
}

/// In a box that nobody waits for: a client's call may have brought the news, and gets its answer.
void MainWindow::ShowNews(const QString &text, LogMessage::Type type)
{
    const bool showBox = WorkFor::CanAsk();
    logWidget->Log(text, type, !showBox);
    if (!showBox)
        return;
    auto *box = new QMessageBox(type == ZemLog::Error ? QMessageBox::Critical : QMessageBox::Information,
                                QGuiApplication::applicationDisplayName(), text, QMessageBox::Ok, this);
    box->setAttribute(Qt::WA_DeleteOnClose);
    box->setModal(true);
    box->show();
    box->activateWindow(); // for the key that closes it
}

void MainWindow::WarnOfUnknownEco()
{
    if (const QString warning = coreInFpga.UnknownEco(); !warning.isEmpty())
        logWidget->Log(warning, ZemLog::Warning);
}

/// The FPGA has another core of the project, or one was inserted.
void MainWindow::FollowCoreToDebug()
{
    if (!cfg.States().HasCoreToFollow() || neighbours.designDebugging.KeepsCore()) // then CoreIsFree follows
        return;
    project.FollowCoreToDebug();
    if (!ShowsPlan()) // the probe needs that core, too
        QMetaObject::invokeMethod(this, &MainWindow::DebugWithCoreInFpga, Qt::QueuedConnection);
    const CoreId core = cfg.Debugged().coreInsertion.Id();
    if (!coreInFpga.IsValid() || !coreInFpga.IsNews(core))
        return;
    newsOfCore = "Debugging goes on with the core";
    if (const QString &name = cfg.Archives()->DebuggedRecord()->Name(); !name.isEmpty())
        newsOfCore += " \"" + name + "\",";
    newsOfCore += " with IP uuid " + core.uuid.toString();
    if (core.ecoId != 0)
        newsOfCore += " and ECO ID " + QString::number(core.ecoId);
    // The captures of a reconnected session belong to this core.
    neighbours.vantelConnection.UpdateSessionAndStateFromVantel();
}

bool MainWindow::ProbeLacksProject() const
{
    const VtCfgLogicalUnit *const unit = UsedLogicalUnit();
    return cfg.LocalServer() && unit && !unit->getProjectFileContent().isEmpty() &&
           coreInFpga.WantsProject() && !cfg.States().HasCoreToFollow();
}

/// Waves get the names of the project, so whoever debugs needs that of the core in the FPGA. The probe holds
/// one against the core that it doesn't know yet.
void MainWindow::DebugWithCoreInFpga()
{
    FollowCoreToDebug();
    if (!newsOfCore.isEmpty())
        ShowNews(std::exchange(newsOfCore, {}) + '.', ZemLog::Info);
    if (ProbeLacksProject())
        ConnectRemoteVantel(false);
}

void MainWindow::ReconnectFpga()
{
    logWindow.Log("Trying to reconnect to the FPGA...");
    // After a failure the user may try again, unless the session has gone.
    if (!ConnectRemoteVantel(false) && AppVolatileSettings::GetInstance()->Value(VolatileKeys::RuvirUsed))
        statusIndicators->ShowFpgaReconnect(true);
}

/// Whether all went well; also when there was nothing to send.
bool MainWindow::ConnectRemoteVantel(bool showDialog)
{
    if (closingProject)
        return false;
    VantelConnection &connection = neighbours.vantelConnection;
    neighbours.cmdHandlerUi.setVantelConnectionUi(connection.getVantelConnectionUi());
    coreInFpga.ProjectIsSent(); // now: an archive may take its place before the answer is here
    const VantelConnection::MayLeaveSession mayLeave = std::bind_front(&MainWindow::MayLeaveSession, this);
    const bool connected = connection.Run(showDialog ? mayLeave : nullptr) == 0;
    neighbours.cmdHandlerUi.setVantelConnectionUi(nullptr);
    UpdateAllButCoreInsertion();
    if (connected) // later: the test window is modal, and the probe server may be waiting for this call
        QMetaObject::invokeMethod(this, &MainWindow::StartIbertIfNeeded, Qt::QueuedConnection);
    return connected;
}
