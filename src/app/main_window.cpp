#include "app/main_window.h"

#include "app/dialogs/options_dialog.h"
#include "app/dialogs/select_target_platform_dialog.h"
#include "app/updates/version_check.h"
#include "app/web_addresses.h"
#include "applianceclient/vantel_client.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/widgets/about.h"
#include "foundation/widgets/default_styles.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/session_log.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"
#include "fpga/transceivers/mgt_cfg.h"
#include "insertion/run/run_insertion.h"

#include <QCloseEvent>
#include <QStackedWidget>
#include <QTimer>
#include <QXmlStreamReader>

MainWindow::MainWindow(MainAppCfgDB &project, LogWindow &log, Neighbours givenNeighbours,
                       const MainAppArgParser &givenArguments)
    : cfg(project), logWindow(log), neighbours(std::move(givenNeighbours)), arguments(givenArguments)
{
    BuildForm();
    SetDefaultStyles(this);

    logWindow.setZemLogWidget(logWidget);
    logWidget->SetColor(ZemLog::Info, QColor(12, 219, 12));
    logWidget->SetColor(ZemLog::Warning, QColor(135, 205, 222));
    logWidget->SetColor(ZemLog::Error, QColor(255, 85, 85));
    logWidget->SetColor(ZemLog::CriticalError, QColor(255, 85, 85));
    logWidget->Log(SessionLogGreeting(), ZemLog::Info);
    connect(ZemMsgBox::GetInstance(), &ZemMsgBox::Log, logWidget, &ZemLogWidget::Log);

    ConnectPages();
    ConnectAppliance();
    ConnectScripts();
    MgtCfg::GetInstance()->SetCfg(cfg.CoreInsertion()->LinkSettings());
    ShowNoProject();
    ConnectVendorTool();

    QTimer::singleShot(0, this, &MainWindow::HandleCommandLineArguments);
    QTimer::singleShot(1000, this, [this] { CheckNewSwVersion(false); });
}

/// Ends each part while those that it works with still exist.
MainWindow::~MainWindow()
{
    ZemMsgBox::setShowDialogs(false); // nobody is there any more to click
    neighbours.scriptRoot->Close();
    qDeleteAll(findChildren<VersionCheck *>());
    if (neighbours.vantelIntf)
        neighbours.vantelIntf->ProgramEnds();
    CloseProject(true);
    if (neighbours.vivadoIntf)
        neighbours.vivadoIntf->Close();
    // From here on nobody sends commands.
    neighbours.pythonIntf.reset();
    neighbours.tclConsole.reset();
    if (neighbours.designDebugging)
        neighbours.designDebugging->CleanUp();
    neighbours.vantelConnectionHandler.reset();
    neighbours.captureControl.reset();
    neighbours.vantelConnection.reset();
    neighbours.vantelIntf.reset();
    neighbours.designDebugging.reset();
    neighbours.coreInsertion.reset();
    delete takeCentralWidget();
}

void MainWindow::HandleCommandLineArguments()
{
    if (!arguments.Project().isEmpty())
        LoadProjectFile(arguments.Project(), DisconnectVantel);
    if (arguments.ShowsWindow())
        show();
    if (!arguments.ConsoleUuid().isNull() || arguments.PythonApiPort() != 0)
        StartAutomation();
}

void MainWindow::StartAutomation()
{
    PythonIntf *const pythonIntf = neighbours.pythonIntf.get();
    if (!pythonIntf)
        return;
    connect(pythonIntf, &PythonIntf::Log, logWidget, &ZemLogWidget::Log);
    const auto closeWith = [this](int code) {
        exitCode = code;
        close();
    };
    connect(pythonIntf, &PythonIntf::CloseApp, this, closeWith, Qt::QueuedConnection);
    if (!arguments.ConsoleUuid().isNull())
        pythonIntf->Start(arguments.ConsoleUuid());
    else
        pythonIntf->Start(arguments.PythonApiPort());
}

void MainWindow::UpdateButtonsAndMenus()
{
    const AppVolatileSettings &status = *AppVolatileSettings::GetInstance();
    const bool local = neighbours.vantelIntf && neighbours.vantelIntf->getLocalServer();
    const bool busy = status.Value(local ? "Ruvir/Used" : "Vantel/Connected").toBool();
    const bool ecoRuns = neighbours.coreInsertion && neighbours.coreInsertion->IsBusy();
    for (QAction *action : openActions)
        action->setEnabled(!busy && !ecoRuns);
    for (QAction *action : projectActions)
        action->setEnabled(!projectFile.isEmpty() && !ecoRuns);
    const auto enable = [this](const char *name, bool enabled) {
        findChild<QAction *>(name, Qt::FindDirectChildrenOnly)->setEnabled(enabled && neighbours.vantelIntf);
    };
    const bool connected = status.Value("Vantel/Connected").toBool();
    enable("action_Connect_Ruvir", connected || !projectFile.isEmpty());
    enable("action_LogicalUnitMemConfig", connected && !projectFile.isEmpty());
    enable("action_Browse_Remote_Files", connected && !projectFile.isEmpty());
    enable("action_Settings", projectFile.isEmpty());
    enable("action_Emergency", true);
    enable("action_Firmware_Update", true);
    enable("action_Ibert_Mode", local && busy);
    if (!projectFile.isEmpty() && !cfg.CoreInsertion()->Enable()) {
        findChild<QAction *>("action_Core_Insertion")->setEnabled(false);
        ShowDesignDebugging(); // there is nothing else to do with the project
    }
}

void MainWindow::ShowCoreInsertion()
{
    if (neighbours.coreInsertion)
        stackedWidget->setCurrentWidget(neighbours.coreInsertion.get());
}

/// Whether the project that the logical unit holds is from before the last insertion.
static bool HoldsOtherCore(const VtCfgLogicalUnit *unit, const CfgDBCoreInsertion &core)
{
    QXmlStreamReader held(unit ? unit->getProjectFileContent() : QByteArray());
    while (!held.atEnd()) {
        if (held.readNext() == QXmlStreamReader::StartElement && held.name() == u"CoreInsertion")
            return QUuid::fromString(held.attributes().value("Uuid")) != core.Uuid();
    }
    return false;
}

void MainWindow::ShowDesignDebugging()
{
    if (!neighbours.designDebugging)
        return;
    // Only now, not when the run ends: until the new bitstream is loaded, the FPGA has the former core.
    const bool inserting =
        neighbours.coreInsertion && neighbours.coreInsertion->GetRunInsertion()->GetRunning();
    if (cfg.LocalServer() && !inserting && ClientCfg() &&
        HoldsOtherCore(ClientCfg()->getUsedLogicalUnit(), *cfg.CoreInsertion()))
        ConnectRemoteVantel(false);
    UpdateDesignDebugging();
    stackedWidget->setCurrentWidget(neighbours.designDebugging.get());
}

/// Something that the page shows, or depends on, has changed.
void MainWindow::UpdateDesignDebugging(bool showProgress)
{
    if (neighbours.designDebugging && !closingProject)
        neighbours.designDebugging->UpdateCfg(showProgress);
}

void MainWindow::RaiseWindow()
{
    raise();
    activateWindow();
}

void MainWindow::closeEvent(QCloseEvent *event)
{
    if (!ConfirmClose()) {
        event->ignore();
        return;
    }
    neighbours.scriptRoot->Close(); // a running script would keep the program from ending
    if (neighbours.initClt)
        neighbours.initClt->AppClosed();
    if (neighbours.vivadoIntf) // whoever waits for the tool would keep the program from ending
        neighbours.vivadoIntf->Close();
    if (neighbours.designDebugging) // before a client hears of the close
        neighbours.designDebugging->AbortExports();
    if (neighbours.pythonIntf)
        neighbours.pythonIntf->Close();
    if (neighbours.vantelIntf)
        neighbours.vantelIntf->ProgramEnds(); // this thread may be waiting for a silent appliance
    emit Closed(exitCode);
}

void MainWindow::CheckNewSwVersion(bool showDialog)
{
    auto *check = new VersionCheck(this);
    connect(check, &VersionCheck::Log, &logWindow,
            qOverload<const QString &, quint32, bool>(&LogWindow::Log));
    check->CheckForNewVersion(showDialog);
}

void MainWindow::on_action_Close_triggered() { close(); }

void MainWindow::on_action_Options_triggered()
{
    OptionsDialog dialog(&cfg, ClientCfg(), this);
    if (neighbours.vivadoIntf)
        connect(&dialog, &OptionsDialog::VivadoLinkTimeoutChanged, neighbours.vivadoIntf.get(),
                &VivadoIntf::VivadoLinkTimeoutChanged);
    if (neighbours.coreInsertion)
        connect(&dialog, &OptionsDialog::AdvancedTransceiverSettings, neighbours.coreInsertion.get(),
                &CoreInsertion::AdvancedTransceiverSettings);
    dialog.exec();
}

void MainWindow::on_action_Select_Target_Platform_triggered()
{
    SelectTargetPlatformDialog dialog(&cfg, this);
    dialog.exec();
    if (dialog.getUpdated())
        UpdateCfg();
}

void MainWindow::on_action_Check_for_updates_triggered() { CheckNewSwVersion(true); }

void MainWindow::on_action_About_triggered() { About(this).exec(); }

void MainWindow::on_action_Knowledge_Base_triggered() { knowledgeBasePage.Open(); }
