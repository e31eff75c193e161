#include "app/main_window.h"
#include "app/status_indicators.h"
#include "appliance/cmd_handler_irq.h"
#include "appliance/cmd_handler_ui.h"
#include "applianceclient/vantel_client.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"
#include "insertion/capture/capture_units.h"

// Who hears whom. Where an object is missing, so are its connections.

static constexpr auto intoLog = qOverload<const QString &, quint32, bool>(&LogWindow::Log);

void MainWindow::ConnectPages()
{
    const CaptureControl *const captureControl = neighbours.captureControl.get();
    const DesignDebugging *const designDebugging = neighbours.designDebugging.get();

    if (CoreInsertion *const coreInsertion = neighbours.coreInsertion.get()) {
        connect(coreInsertion, &CoreInsertion::CfgUpdated, this, &MainWindow::UpdateDesignDebuggingCfg);
        connect(coreInsertion, &CoreInsertion::BusyChanged, this, &MainWindow::UpdateButtonsAndMenus);
        connect(coreInsertion, &CoreInsertion::Log, &logWindow, intoLog);
        connect(coreInsertion, &CoreInsertion::SaveProjectFile, this,
                qOverload<bool *>(&MainWindow::SaveProjectFile));
        connect(coreInsertion, &CoreInsertion::SelectCoreInsertion, this, &MainWindow::ShowCoreInsertion);
        connect(coreInsertion, &CoreInsertion::SelectDesignDebugging, this, &MainWindow::ShowDesignDebugging);
        coreInsertion->SetVivadoIntf(neighbours.vivadoIntf.get());
        coreInsertion->GetCaptureUnits()->SetNetlistExplorer(neighbours.netlistExplorer.get());
        if (designDebugging)
            connect(designDebugging, &DesignDebugging::RequestSelect, coreInsertion,
                    &CoreInsertion::on_designDebugging_pushButton_clicked);
    }
    if (designDebugging) {
        connect(designDebugging, &DesignDebugging::Log, &logWindow, intoLog);
        connect(designDebugging, &DesignDebugging::ZemLog, logWidget, &ZemLogWidget::Log);
    }
    if (captureControl)
        connect(captureControl, &CaptureControl::Log, &logWindow, intoLog);
    if (!designDebugging || !captureControl)
        return;

    const auto request = [&](auto signal, auto slot) {
        connect(designDebugging, signal, captureControl, slot);
    };
    request(&DesignDebugging::GetCaptureRanges, &CaptureControl::GetCaptureRanges);
    request(&DesignDebugging::ConfigureCapture, &CaptureControl::ConfigureCapture);
    request(&DesignDebugging::StartCapture, &CaptureControl::StartCapture);
    request(&DesignDebugging::StopCapture, &CaptureControl::StopCapture);
    request(&DesignDebugging::DownloadData, &CaptureControl::DownloadData);
    request(&DesignDebugging::CancelDownloadData, &CaptureControl::CancelDownloadData);
    request(&DesignDebugging::CancelDataEncoding, &CaptureControl::CancelDataEncoding);
    request(&DesignDebugging::DeleteCapture, &CaptureControl::DeleteCapture);
    connect(captureControl, &CaptureControl::RequestDone, designDebugging, &DesignDebugging::RequestDone);
    connect(captureControl, &CaptureControl::Progress, designDebugging, &DesignDebugging::Progress);
    connect(captureControl, &CaptureControl::UpdateFromVantelConfig, designDebugging,
            &DesignDebugging::UpdateFromVantelConfig);
}

void MainWindow::ConnectAppliance()
{
    VantelIntf *const vantelIntf = neighbours.vantelIntf.get();
    if (!vantelIntf)
        return;
    if (VtCfg *clientCfg = ClientCfg())
        clientCfg->setDeleteVpfFileOnClose(
            AppPersistentSettings().value("OnClose/DeleteRemoteProject", true).toBool());

    connect(vantelIntf, &VantelIntf::Log, logWidget, &ZemLogWidget::Log);
    connect(vantelIntf, &VantelIntf::VantelConnected, this, &MainWindow::VantelConnected);
    connect(vantelIntf, &VantelIntf::UsbRuvirState, this, &MainWindow::UsbRuvirState);
    connect(vantelIntf, &VantelIntf::UsbRuvirUsed, this, &MainWindow::UsbRuvirUsed);
    connect(vantelIntf, &VantelIntf::SendProjectFile, this, &MainWindow::SendProjectFile);
    connect(vantelIntf, &VantelIntf::PreCloseConnection, this, &MainWindow::PreCloseConnection);
    connect(vantelIntf, &VantelIntf::ReqAppClose, this, &MainWindow::close);
    if (const DesignDebugging *designDebugging = neighbours.designDebugging.get())
        connect(vantelIntf, &VantelIntf::SessionConnected, designDebugging,
                &DesignDebugging::SessionConnected);

    cmdHandlerUi = new CmdHandlerUi(this);
    vantelIntf->AddHandler(cmdHandlerUi);
    cmdHandlerIrq = new CmdHandlerIrq(this);
    connect(cmdHandlerIrq, &CmdHandlerIrq::IpLinkState, this, &MainWindow::IpLinkState);
    connect(cmdHandlerIrq, &CmdHandlerIrq::IpInfo, this, &MainWindow::IpInfo);
    connect(cmdHandlerIrq, &CmdHandlerIrq::UsbRuvirEvent, this, &MainWindow::UsbRuvirEvent);
    vantelIntf->AddHandler(cmdHandlerIrq);

    // Projects reach the appliance from the window and from scripts.
    const auto connectSender = [this]<class Sender>(const Sender *sender) {
        connect(sender, &Sender::SaveProjectFile, this, qOverload<bool *>(&MainWindow::SaveProjectFile));
        connect(sender, &Sender::ProjectFileSent, this, &MainWindow::ProjectFileSent);
        if (neighbours.captureControl)
            connect(sender, &Sender::StartStateTracking, neighbours.captureControl.get(),
                    &CaptureControl::StartStateTracking);
    };
    if (const VantelConnection *connection = neighbours.vantelConnection.get()) {
        connectSender(connection);
        // Queued: a box would hold up the probe server while it waits for SendProjectFile.
        connect(connection, &VantelConnection::Log, logWidget, &ZemLogWidget::Log, Qt::QueuedConnection);
    }
    if (const chVantelConnection *handler = neighbours.vantelConnectionHandler.get()) {
        connectSender(handler);
        connect(handler, &chVantelConnection::VtCmdSignal, vantelIntf, &VantelIntf::VtCmdSlot);
    }
}

void MainWindow::ConnectScripts()
{
    chMain *const root = neighbours.scriptRoot.get();
    // Queued: the script gets its answer first.
    connect(root, &chMain::CloseApp, this, &MainWindow::close, Qt::QueuedConnection);
    connect(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel, root, &chMain::MessageChannel);
    connect(root, &chMain::ShowGui, this, &MainWindow::setVisible);
    root->SetVantelIntf(neighbours.vantelIntf.get());

    root->AddHandler(&projectHandler);
    if (neighbours.coreInsertion && neighbours.coreInsertion->GetScriptCmdHandler())
        root->AddHandler(neighbours.coreInsertion->GetScriptCmdHandler());
    if (neighbours.designDebugging && neighbours.designDebugging->GetScriptCmdHandler())
        root->AddHandler(neighbours.designDebugging->GetScriptCmdHandler());
    if (neighbours.vantelConnectionHandler)
        root->AddHandler(neighbours.vantelConnectionHandler.get());
    if (neighbours.tclConsole)
        neighbours.tclConsole->SetScriptCmdHandler(root);
}

void MainWindow::ConnectVendorTool()
{
    InitClt *const initClt = neighbours.initClt.get();
    VivadoIntf *const vivadoIntf = neighbours.vivadoIntf.get();
    if (initClt) {
        connect(
            initClt, &InitClt::Log, &logWindow,
            [log = &logWindow](const QString &text, quint32 type) { log->Log(text, type); },
            Qt::QueuedConnection);
        connect(initClt, &InitClt::RaiseWindow, this, &MainWindow::RaiseWindow, Qt::QueuedConnection);
    }
    if (vivadoIntf) {
        connect(vivadoIntf, &VivadoIntf::Log, &logWindow, intoLog);
        connect(vivadoIntf, &VivadoIntf::VivadoConnected, statusIndicators,
                &StatusIndicators::SetVivadoConnected);
    }
    if (initClt && vivadoIntf) {
        connect(initClt, &InitClt::LinkToVivado, vivadoIntf, &VivadoIntf::Connect);
        connect(vivadoIntf, &VivadoIntf::ConnectAck, initClt, &InitClt::LinkToVivadoAckSlot);
    }
    // Only now, so that nothing they report is lost.
    if (vivadoIntf && !arguments.IpAddr().isEmpty() && arguments.PortNr() != -1)
        vivadoIntf->Connect({arguments.IpAddr()}, arguments.PortNr());
    if (initClt)
        initClt->ConnectUdpSocket();
}
