#include "app/main_window.h"
#include "app/status_indicators.h"
#include "applianceclient/vantel_client.h"
#include "foundation/post_work.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/work_for.h"
#include "insertion/capture/capture_units.h"
#include "insertion/run/run_insertion.h"

// Who hears whom.

static constexpr auto intoLog = qOverload<const QString &, LogMessage::Type, bool>(&LogWindow::Log);

/// Whoever points into the project lets go of it before it changes. Only the window shows the next one.
void MainWindow::ConnectProject()
{
    using By = CurrentProject::Replacement;
    CoreInsertion *const coreInsertion = &neighbours.coreInsertion;
    DesignDebugging *const designDebugging = &neighbours.designDebugging;
    CaptureControl *const captureControl = &neighbours.captureControl;
    connect(&project, &CurrentProject::AboutToBeReplaced, this, [this](By by) {
        if (by == By::Project && (WorkFor::Now() != WorkFor::Click || !askedAboutChanges))
            KeepUnsavedChanges();
    });
    const auto letGo = [this](const QObject *listener, const std::function<void(By)> &drop) {
        connect(&project, &CurrentProject::AboutToBeReplaced, listener, drop);
    };
    letGo(designDebugging, [=](By by) {
        if (by != By::Plan)
            designDebugging->LetGo(by != By::Project);
    });
    letGo(coreInsertion, [=](By by) {
        if (by == By::Project)
            coreInsertion->ResetCfg();
        else if (by != By::Core)
            coreInsertion->GetCaptureUnits()->ResetCfg(); // a run goes on: it has a copy
    });
    letGo(captureControl, [=](By by) {
        if (by != By::Project)
            return;
        captureControl->StopTracking();
        captureControl->LetGo();
    });
    connect(&project, &CurrentProject::FileChanged, this, &MainWindow::FollowProjectFile);
    connect(&project, &CurrentProject::Replaced, this, &MainWindow::ShowReplacedProject);
}

void MainWindow::ConnectPages()
{
    CoreInsertion *const coreInsertion = &neighbours.coreInsertion;
    // When an ECO has ended, debugging gets its core before the file is written.
    connect(coreInsertion, &CoreInsertion::CfgUpdated, this, &MainWindow::FollowCoreToDebug);
    connect(coreInsertion, &CoreInsertion::CfgUpdated, this, &MainWindow::UpdateDesignDebuggingCfg);
    connect(coreInsertion, &CoreInsertion::BusyChanged, this, &MainWindow::UpdateButtonsAndMenus);
    connect(coreInsertion, &CoreInsertion::Log, &logWindow, intoLog);
    connect(coreInsertion, &CoreInsertion::SelectCoreInsertion, this, &MainWindow::ShowCoreInsertion);
    connect(coreInsertion, &CoreInsertion::SelectDesignDebugging, this, &MainWindow::ShowDesignDebugging);
    coreInsertion->SetVivadoIntf(&neighbours.vivadoIntf);
    coreInsertion->GetCaptureUnits()->SetNetlistExplorer(&neighbours.netlistExplorer);

    const DesignDebugging *const designDebugging = &neighbours.designDebugging;
    connect(designDebugging, &DesignDebugging::RequestSelect, coreInsertion,
            &CoreInsertion::on_designDebugging_pushButton_clicked);
    connect(designDebugging, &DesignDebugging::CoreIsFree, this, &MainWindow::FollowCoreToDebug,
            Qt::QueuedConnection);
    connect(designDebugging, &DesignDebugging::Log, &logWindow, intoLog);

    const CaptureControl *const captureControl = &neighbours.captureControl;
    connect(captureControl, &CaptureControl::Log, &logWindow, intoLog);
    connect(captureControl, &CaptureControl::UpdateFromVantelConfig, designDebugging,
            &DesignDebugging::UpdateFromVantelConfig);
}

void MainWindow::ConnectAppliance()
{
    VantelClientIntf *const vantelIntf = &neighbours.vantelIntf;
    ClientCfg()->setDeleteVpfFileOnClose(
        AppPersistentSettings().value("OnClose/DeleteRemoteProject", true).toBool());

    connect(vantelIntf, &VantelIntf::Log, logWidget, &ZemLogWidget::Log);
    connect(vantelIntf, &VantelIntf::VantelConnected, this, &MainWindow::VantelConnected);
    connect(vantelIntf, &VantelIntf::UsbRuvirState, this, &MainWindow::UsbRuvirState);
    connect(vantelIntf, &VantelIntf::UsbRuvirUsed, this, &MainWindow::UsbRuvirUsed);
    connect(vantelIntf, &VantelIntf::SendProjectFile, this, [this] { ConnectRemoteVantel(false); });
    connect(vantelIntf, &VantelIntf::PreCloseConnection, this, &MainWindow::PreCloseConnection);
    connect(vantelIntf, &VantelIntf::ReqAppClose, this, &MainWindow::on_action_Close_triggered);
    connect(vantelIntf, &VantelIntf::SessionConnected, &neighbours.designDebugging,
            &DesignDebugging::SessionConnected);

    vantelIntf->AddHandler(&neighbours.cmdHandlerUi);
    CmdHandlerIrq *const cmdHandlerIrq = &neighbours.cmdHandlerIrq;
    connect(cmdHandlerIrq, &CmdHandlerIrq::IpLinkState, this, &MainWindow::IpLinkState);
    connect(cmdHandlerIrq, &CmdHandlerIrq::IpInfo, this, &MainWindow::IpInfo);
    connect(cmdHandlerIrq, &CmdHandlerIrq::UsbRuvirEvent, this, &MainWindow::UsbRuvirEvent);
    vantelIntf->AddHandler(cmdHandlerIrq);

    // Projects reach the appliance from the window and from scripts.
    VantelConnection *const connection = &neighbours.vantelConnection;
    for (const VantelConnection *sender : {connection, neighbours.vantelConnectionHandler.Sender()}) {
        connect(sender, &VantelConnection::SaveProjectFile, this, [this] {
            if (!cfg.IsForeign(GetProjectFile())) // nobody has asked to replace what another window saved
                SaveProjectFile();
        });
        connect(sender, &VantelConnection::ProjectFileSent, &neighbours.designDebugging,
                &DesignDebugging::ProjectFileSent);
        connect(sender, &VantelConnection::StartStateTracking, &neighbours.captureControl,
                &CaptureControl::StartStateTracking);
    }
    // A box would hold up the probe server while it waits for SendProjectFile.
    ConnectPosted(connection, &VantelConnection::Log, logWidget, &ZemLogWidget::Log);
}

void MainWindow::ConnectScripts()
{
    chMain *const root = &neighbours.scriptRoot;
    // Queued: the script gets its answer first.
    connect(root, &chMain::CloseApp, this, &MainWindow::CloseWith, Qt::QueuedConnection);
    connect(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel, root, &chMain::MessageChannel);
    connect(root, &chMain::ShowGui, this, &MainWindow::setVisible);
    connect(root, &chMain::ConsoleLineBegins, this, [this] {
        unsavedBeforeLine =
            HasUnsavedChanges() ? cfg.GetByteArray(QFileInfo(GetProjectFile()).path()) : QByteArray();
    });
    // Queued, as the close is that the line may have asked for.
    connect(
        root, &chMain::ConsoleLineEnded, this, [this] { unsavedBeforeLine.reset(); }, Qt::QueuedConnection);
    connect(root, &chMain::ConsoleLineEnded, this, &MainWindow::ComeBack);
    connect(root, &chMain::WorksWith, this, &MainWindow::PrepareForScript);
    root->SetVantelIntf(&neighbours.vantelIntf);

    root->AddHandler(&projectHandler);
    root->AddHandler(neighbours.coreInsertion.GetScriptCmdHandler());
    root->AddHandler(neighbours.designDebugging.GetScriptCmdHandler());
    root->AddHandler(&neighbours.vantelConnectionHandler);
    neighbours.tclConsole.SetScriptCmdHandler(root);
}

void MainWindow::ConnectVendorTool()
{
    InitClt *const initClt = &neighbours.initClt;
    VivadoIntf *const vivadoIntf = &neighbours.vivadoIntf;
    connect(
        initClt, &InitClt::Log, &logWindow,
        [log = &logWindow](const QString &text, LogMessage::Type type) { log->Log(text, type); },
        Qt::QueuedConnection);
    connect(initClt, &InitClt::RaiseWindow, this, &MainWindow::RaiseWindow, Qt::QueuedConnection);
    connect(vivadoIntf, &VivadoIntf::Log, &logWindow, intoLog);
    connect(vivadoIntf, &VivadoIntf::VivadoConnected, statusIndicators,
            &StatusIndicators::SetVivadoConnected);
    // Only now, so that nothing they report is lost.
    if (!arguments.IpAddr().isEmpty() && arguments.PortNr() != -1)
        vivadoIntf->Connect({arguments.IpAddr()}, arguments.PortNr());
    initClt->ConnectUdpSocket();
}
