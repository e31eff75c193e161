#include "app/main_window.h"

#include "app/dialogs/options_dialog.h"
#include "app/dialogs/select_target_platform_dialog.h"
#include "app/updates/version_check.h"
#include "app/web_addresses.h"
#include "applianceclient/vantel_client.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/widgets/about.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/session_log.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"
#include "fpga/transceivers/mgt_cfg.h"
#include "insertion/run/run_insertion.h"

#include <QCloseEvent>
#include <QScopedValueRollback>
#include <QStackedWidget>
#include <QTimer>

MainWindow::MainWindow(CurrentProject &givenProject, LogWindow &log, Neighbours &givenNeighbours,
                       const MainAppArgParser &givenArguments)
    : project(givenProject), logWindow(log), neighbours(givenNeighbours), arguments(givenArguments)
{
    BuildForm();

    logWindow.setZemLogWidget(logWidget);
    logWidget->SetColor(ZemLog::Info, QColor(12, 219, 12));
    logWidget->SetColor(ZemLog::Warning, QColor(135, 205, 222));
    logWidget->SetColor(ZemLog::Error, QColor(255, 85, 85));
    logWidget->SetColor(ZemLog::CriticalError, QColor(255, 85, 85));
    logWidget->Log(SessionLogGreeting(), ZemLog::Info);
    connect(ZemMsgBox::GetInstance(), &ZemMsgBox::Log, logWidget, &ZemLogWidget::Log);

    ConnectProject();
    ConnectPages();
    ConnectAppliance();
    ConnectScripts();
    MgtCfg::GetInstance()->SetCfg(cfg.Plan().coreInsertion.LinkSettings());
    neighbours.designDebugging.SetCfg(&cfg);
    FollowProjectFile();
    ShowReplacedProject(CurrentProject::Replacement::Project);
    ConnectVendorTool();

    QTimer::singleShot(0, this, &MainWindow::HandleCommandLineArguments);
    QTimer::singleShot(1000, this, [this] { CheckNewSwVersion(false); });
}

/// Leaves the neighbours at rest: nothing of theirs calls the window any more.
MainWindow::~MainWindow()
{
    WorkFor::SetBoxes(false); // nobody is there any more to click
    neighbours.scriptRoot.Close();
    qDeleteAll(findChildren<VersionCheck *>());
    neighbours.vantelIntf.ProgramEnds();
    CloseProject(true);
    neighbours.vivadoIntf.Close();
    neighbours.coreInsertion.GetRunInsertion()->EndRun();
    neighbours.designDebugging.CleanUp();
    // They were only lent.
    neighbours.tclConsole.setParent(nullptr);
    neighbours.designDebugging.setParent(nullptr);
    neighbours.coreInsertion.setParent(nullptr);
    delete takeCentralWidget();
}

void MainWindow::HandleCommandLineArguments()
{
    if (!arguments.Project().isEmpty())
        LoadProjectFile(arguments.Project(), DisconnectVantel | NotRecent);
    if (arguments.ShowsWindow())
        show();
    if (!arguments.ConsoleUuid().isNull() || arguments.PythonApiPort() != 0)
        StartAutomation();
}

void MainWindow::StartAutomation()
{
    PythonIntf *const pythonIntf = &neighbours.pythonIntf;
    connect(pythonIntf, &PythonIntf::Log, logWidget, &ZemLogWidget::Log);
    connect(pythonIntf, &PythonIntf::CloseApp, this, &MainWindow::CloseWith, Qt::QueuedConnection);
    if (!arguments.ConsoleUuid().isNull())
        pythonIntf->Start(arguments.ConsoleUuid());
    else
        pythonIntf->Start(arguments.PythonApiPort());
}

void MainWindow::UpdateButtonsAndMenus()
{
    const AppVolatileSettings &status = *AppVolatileSettings::GetInstance();
    const bool local = neighbours.vantelIntf.getLocalServer();
    const bool connected = status.Value(VolatileKeys::VantelConnected);
    // A script's login may outlast the project.
    const bool busy =
        local ? status.Value(VolatileKeys::RuvirUsed) : connected && !project.FilePath().isEmpty();
    const bool ecoRuns = neighbours.coreInsertion.IsBusy();
    for (QAction *action : openActions)
        action->setEnabled(!busy && !ecoRuns);
    for (QAction *action : projectActions)
        action->setEnabled(!project.FilePath().isEmpty() && !ecoRuns);
    const auto enable = [this](const char *name, bool enabled) {
        findChild<QAction *>(name, Qt::FindDirectChildrenOnly)->setEnabled(enabled);
    };
    enable("action_Connect_Ruvir", connected || !project.FilePath().isEmpty());
    enable("action_LogicalUnitMemConfig", connected && !project.FilePath().isEmpty());
    enable("action_Browse_Remote_Files", connected && !project.FilePath().isEmpty());
    enable("action_Settings", project.FilePath().isEmpty());
    enable("action_Ibert_Mode", local && busy);
    if (!project.FilePath().isEmpty() && !cfg.Debugged().coreInsertion.Enable()) {
        enable("action_Core_Insertion", false);
        ShowDesignDebugging(); // there is nothing else to do with the project
    }
}

bool MainWindow::ShowsPlan() const { return stackedWidget->currentWidget() == &neighbours.coreInsertion; }

void MainWindow::ShowCoreInsertion()
{
    stackedWidget->setCurrentWidget(&neighbours.coreInsertion);
    ShowProjectStatus();
}

void MainWindow::ShowDesignDebugging()
{
    stackedWidget->setCurrentWidget(&neighbours.designDebugging);
    ShowProjectStatus();
    DebugWithCoreInFpga();
    UpdateDesignDebugging();
}

/// A script may debug while the insertion pages are shown.
void MainWindow::PrepareForScript(const QString &panel)
{
    if (panel == "design_debugging" && ShowsPlan())
        DebugWithCoreInFpga();
}

/// Something that the page shows, or depends on, has changed.
void MainWindow::UpdateDesignDebugging(bool showProgress)
{
    if (!closingProject)
        neighbours.designDebugging.UpdateCfg(showProgress);
}

void MainWindow::RaiseWindow()
{
    raise();
    activateWindow();
}

/// After hide_gui, whoever types has no other way to see the window again. Clients have.
void MainWindow::ComeBack()
{
    if (isHidden() && arguments.ShowsDialogs())
        show();
}

void MainWindow::EndUnasked()
{
    WorkFor::SetBoxes(false);
    CloseWith(0);
}

void MainWindow::CloseWith(int code)
{
    const WorkFor script(WorkFor::Script);                // also while a dialog is open
    const QScopedValueRollback requested(exitCode, code); // who cancels may close it later
    if (!asking) {
        close();
        return;
    }
    WorkFor::SetBoxes(false);
    MayLoseChanges();
    TakeLeave(); // a second close() does nothing while the first one's event waits for the answer
}

void MainWindow::closeEvent(QCloseEvent *event)
{
    if (ConfirmClose())
        TakeLeave();
    else
        event->ignore();
}

void MainWindow::TakeLeave()
{
    if (!askedAboutChanges)
        KeepUnsavedChanges();
    neighbours.scriptRoot.Close(); // a running script would keep the program from ending
    neighbours.initClt.AppClosed();
    neighbours.coreInsertion.GetRunInsertion()->ResetCfg(); // has the tool take out what isn't whole
    neighbours.vivadoIntf.Close(); // whoever waits for the tool would keep the program from ending
    neighbours.designDebugging.AbortExports(); // before a client hears of the close
    neighbours.pythonIntf.Close();
    neighbours.vantelIntf.ProgramEnds(); // this thread may be waiting for a silent appliance
    emit Closed(exitCode);
}

void MainWindow::CheckNewSwVersion(bool showDialog)
{
    auto *check = new VersionCheck(this);
    connect(check, &VersionCheck::Log, &logWindow,
            qOverload<const QString &, LogMessage::Type, bool>(&LogWindow::Log));
    check->CheckForNewVersion(showDialog);
}

void MainWindow::on_action_Close_triggered() { close(); }

void MainWindow::on_action_Options_triggered()
{
    OptionsDialog dialog(&cfg, ClientCfg(), this);
    connect(&dialog, &OptionsDialog::VivadoLinkTimeoutChanged, &neighbours.vivadoIntf,
            &VivadoIntf::VivadoLinkTimeoutChanged);
    connect(&dialog, &OptionsDialog::AdvancedTransceiverSettings, &neighbours.coreInsertion,
            &CoreInsertion::AdvancedTransceiverSettings);
    if (dialog.exec() == QDialog::Accepted)
        UpdateDesignDebugging(); // its numbers follow the digit grouping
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
