#include "app/dialogs/new_project_dialog.h"
#include "app/dialogs/recent_cfg_file_dialog.h"
#include "app/dialogs/recent_cfg_files.h"
#include "app/dialogs/save_changes_dialog.h"
#include "app/main_window.h"
#include "app/project_file_name.h"
#include "app/status_indicators.h"
#include "config/archive_manager/archive_manager_dialog.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/may_replace_file.h"
#include "foundation/widgets/session_log.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/capture/capture_units.h"

#include <QApplication>
#include <QFileDialog>
#include <QGuiApplication>
#include <QHeaderView>
#include <QLineEdit>
#include <QScopeGuard>
#include <QStackedWidget>
#include <QTreeView>

/// Empty when the user chose none.
static QString AskForProjectFile(QWidget *parent, const QString &title, const QString &start,
                                 QFileDialog::AcceptMode mode)
{
    const QFileInfo startFile(start);
    const bool startsInFolder = startFile.isDir();
    QFileDialog dialog(parent, title, startsInFolder ? start : startFile.path(),
                       QObject::tr("Project files (*.vpf);;All files (*)"));
    dialog.setAcceptMode(mode);
    dialog.setFileMode(mode == QFileDialog::AcceptOpen ? QFileDialog::ExistingFile : QFileDialog::AnyFile);
    dialog.setDefaultSuffix("vpf");
    if (!startsInFolder)
        dialog.selectFile(startFile.fileName());
    dialog.resize(800, 480); // room for all columns
    for (const QTreeView *list : dialog.findChildren<QTreeView *>())
        list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

static void SetProjectStatus(const char *key, const QString &value)
{
    AppVolatileSettings::GetInstance()->SetValue(QString("Project/") + key, value);
}

/// Empties the project. The pages let go of what it held before anything can be painted.
void MainWindow::ResetCfg()
{
    neighbours.captureControl.StopTracking();
    neighbours.designDebugging.SetCfg(&cfg); // first: it delivers events while it closes the waves
    cfg.Reset();
    neighbours.coreInsertion.ResetCfg();
}

int MainWindow::LoadProjectFile(const QString &fileName, LoadOptions options)
{
    const QString path = QFileInfo(fileName).absoluteFilePath();
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    const auto restoreCursor = qScopeGuard(&QGuiApplication::restoreOverrideCursor);
    if (options & DisconnectVantel && !neighbours.vantelIntf.getLocalServer())
        neighbours.vantelIntf.Disconnect();

    ResetCfg();
    SetProjectStatus("Path", QFileInfo(path).path()); // the file names its captures relative to it
    const int result = int(cfg.Read(path, options & Quiet, false));
    if (result != 0) {
        CloseProject(false);
        return result;
    }

    UseProjectFile(path);
    if (options & AddToRecentFiles)
        RecentCfgFiles().AppendFile(path);
    neighbours.coreInsertion.SetCfg(&cfg, false);
    UpdateCfg(ZemMsgBox::getShowDialogs());
    neighbours.coreInsertion.on_linkCfg_pushButton_clicked();
    UpdateButtonsAndMenus();
    stackedWidget->setCurrentWidget(&neighbours.designDebugging);
    neighbours.vantelIntf.ProjectFileLoaded(path, options & SendNow);
    return 0;
}

/// Makes this the open project file, for the whole process.
void MainWindow::UseProjectFile(const QString &path)
{
    if (path == projectFile)
        return;
    const QFileInfo file(path);
    projectFile = path;
    QDir::setCurrent(file.path());
    SetProjectStatus("Name", file.completeBaseName());
    SetProjectStatus("Path", file.path());
    SetProjectStatus("FilePath", path);

    logWidget->LogToFile(true, MakeLogFileName(path), false, ZemLog::Html);
    logWidget->Log(SessionLogGreeting(), ZemLog::Info); // again, as the head of that file
    SetWindowTitle(path);
}

int MainWindow::CreateProject(const QString &projectType, const QString &projectName,
                              const QString &destinationFolder, const QString &platformName)
{
    CloseProject(false);
    cfg.SetVendorName("AMD");
    cfg.SetFlowType(projectType == "netlist" ? MainAppCfgDB::Netlist : MainAppCfgDB::Rtl);
    cfg.SetTargetPlatform(platformName);
    return OpenNewProject(destinationFolder + '/' + projectName);
}

int MainWindow::OpenNewProject(const QString &name)
{
    const QString path = QFileInfo(CompleteProjectFileName(name)).absoluteFilePath();
    const int result = WriteProjectFile(path);
    if (result == 0)
        return LoadProjectFile(path, DisconnectVantel);
    ShowNoProject();
    return result;
}

/// After a failure everything is as before.
int MainWindow::WriteProjectFile(const QString &path)
{
    const QString folderBefore = AppVolatileSettings::GetInstance()->Value("Project/Path").toString();
    SetProjectStatus("Path", QFileInfo(path).path()); // the file names its captures relative to it
    const int result = int(cfg.Write(path));
    if (result != 0) {
        SetProjectStatus("Path", folderBefore);
        return result;
    }
    RecentCfgFiles().AppendFile(path);
    UseProjectFile(path);
    UpdateButtonsAndMenus(); // there may have been no project before
    return 0;
}

int MainWindow::SaveProjectFile(bool *success)
{
    if (projectFile.isEmpty())
        return SaveProjectFileAs(success);
    // A project that was opened without the usual extension gets it now.
    const QString completed = CompleteProjectFileName(projectFile);
    const bool mayWrite = completed == projectFile || MayReplaceFile(completed, this);
    return SaveProjectFileAs(mayWrite ? completed : QString(), success);
}

int MainWindow::SaveProjectFileAs(bool *success)
{
    QString fileName = AskForProjectFile(this, tr("Save Project File"), projectFile, QFileDialog::AcceptSave);
    // The dialog has asked about the name that was chosen, not about the one that it becomes.
    const QString completed = CompleteProjectFileName(fileName);
    if (!fileName.isEmpty() && completed != fileName && !MayReplaceFile(completed, this))
        fileName.clear();
    return SaveProjectFileAs(fileName, success);
}

int MainWindow::SaveProjectFileAs(const QString &fileName, bool *success)
{
    int result = 0;
    if (!fileName.isEmpty())
        result = WriteProjectFile(QFileInfo(CompleteProjectFileName(fileName)).absoluteFilePath());
    if (success)
        *success = !fileName.isEmpty() && result == 0;
    return result;
}

void MainWindow::CloseProject(bool connectionOnly)
{
    closingProject = true;
    neighbours.captureControl.StopTracking();
    if (neighbours.vantelIntf.getLocalServer())
        neighbours.vantelIntf.CloseProjectFile();
    else
        neighbours.vantelIntf.Disconnect();
    if (connectionOnly)
        return;
    closingProject = false;
    ShowNoProject();
}

void MainWindow::ShowNoProject()
{
    ResetCfg();
    neighbours.coreInsertion.SetCfg(&cfg, true);
    projectFile.clear();
    UpdateCfg();
    stackedWidget->setCurrentIndex(0);
    SetProjectStatus("Name", {});
    SetProjectStatus("FilePath", {});
    logWidget->LogToFile(false, {}, false, ZemLog::Html);
    SetWindowTitle({});
    UpdateButtonsAndMenus();
}

bool MainWindow::ProjectFileChanged() const
{
    return !projectFile.isEmpty() &&
           cfg.ProjectChanged(MainAppCfgDB::MatchCoreInsertion | MainAppCfgDB::MatchDesignDebugging |
                              MainAppCfgDB::MatchSystem);
}

/// What is typed reaches the project when its field is left, and neither tool bar nor shortcut takes the
/// focus.
static void FinishTyping()
{
    if (auto *field = qobject_cast<QLineEdit *>(QApplication::focusWidget()))
        field->clearFocus();
}

bool MainWindow::ConfirmClose()
{
    FinishTyping();
    if (!ProjectFileChanged())
        return true;
    SaveChangesDialog dialog(this);
    if (dialog.exec() != 0)
        return false;
    if (!dialog.SaveProjectFile())
        return true;
    bool saved = false;
    SaveProjectFile(&saved);
    if (saved)
        return true;
    QCoreApplication::sendPostedEvents(&logWindow); // first the box that says why
    logWindow.Log(tr("The project \"%1\" has changes that could not be saved.").arg(projectFile),
                  ZemLog::Error);
    return ZemMsgBox::question(
               this, tr("Project Not Saved"),
               tr("The changes of the project could not be saved.\nGo on without saving them?"),
               ZemMsgBox::Yes | ZemMsgBox::No, ZemMsgBox::No) == ZemMsgBox::Yes;
}

void MainWindow::SetWindowTitle(const QString &path)
{
    setWindowTitle(path.isEmpty() ? appName : QString("%1 - %2").arg(appName, path));
    neighbours.tclConsole.setWindowTitle(windowTitle());
}

void MainWindow::UpdateCfg(bool showProgress)
{
    neighbours.coreInsertion.UpdateCfg();
    UpdateAllButCoreInsertion(showProgress);
}

/// For news that changes nothing on that page: its refresh would take a script's selection away.
void MainWindow::UpdateAllButCoreInsertion(bool showProgress)
{
    QString flow;
    QString fpgaLink;
    if (!projectFile.isEmpty()) {
        CfgDBLinkSettings &link = *cfg.CoreInsertion()->LinkSettings();
        flow = cfg.FlowTypeName();
        if (const quint64 lineRate = link.RefClockSettings()->LineRate()) // a new project has none yet
            fpgaLink = tr("%1 transceivers at %2 Gb/s")
                           .arg(link.UpstreamSettigs()->NrTransceiverLinks())
                           .arg(HzUInt2GHzStr(lineRate));
    }
    statusIndicators->SetTargetPlatform(cfg.TargetPlatformName());
    statusIndicators->SetFlowType(flow);
    statusIndicators->SetFpgaLink(fpgaLink);

    UpdateDesignDebuggingCfg();
    UpdateDesignDebugging(showProgress);
}

/// Each capture unit has settings for debugging. The page must not keep those of a unit that has gone.
void MainWindow::UpdateDesignDebuggingCfg()
{
    CfgDBDesignDebugging &debugging = *cfg.DesignDebugging();
    debugging.UpdateCfg(*cfg.CoreInsertion()->CaptureUnits());
    for (int i = 0; i < debugging.NrOfCaptureUnits(); ++i)
        debugging.CaptureUnitSettingsByIndex(i)->SetVantelIntf(&neighbours.vantelIntf);
    neighbours.designDebugging.Rebind();
}

bool MainWindow::RestoreFromArchive(const QUuid &ipUuid, quint16 ecoId)
{
    const MainAppCfgArchive *archive = cfg.RestoreArchive(cfg.GetArchiveIndex(ipUuid, ecoId));
    if (!archive)
        return false;
    // Its units are gone, and events are delivered while the appliance answers.
    neighbours.coreInsertion.GetCaptureUnits()->ResetCfg();
    UpdateDesignDebuggingCfg();
    SetValidIp(true);
    neighbours.vantelConnection.UpdateSessionAndStateFromVantel();
    UpdateCfg();

    QString text = "Successfully restored archive";
    if (!archive->Name().isEmpty())
        text += " \"" + archive->Name() + "\",";
    text += " with IP uuid " + ipUuid.toString();
    if (ecoId != 0)
        text += " and ECO ID " + QString::number(ecoId);
    logWindow.Log(text + '.', ZemLog::Info, true);
    // The probe still has the core of the project before, and compares the next one with that.
    QMetaObject::invokeMethod(this, &MainWindow::FollowNewCore, Qt::QueuedConnection);
    return true;
}

void MainWindow::on_action_New_Project_triggered()
{
    if (!ConfirmClose())
        return;
    CloseProject(false);
    NewProjectDialog dialog(&cfg, this);
    if (dialog.exec() == 0)
        OpenNewProject(dialog.GetProjectFile());
}

void MainWindow::on_action_Open_Project_triggered()
{
    if (!ConfirmClose())
        return;
    const QString start = projectFile.isEmpty()
                              ? AppVolatileSettings::GetInstance()->Value("Project/Path").toString()
                              : projectFile;
    const QString fileName = AskForProjectFile(this, tr("Open Project File"), start, QFileDialog::AcceptOpen);
    if (!fileName.isEmpty())
        LoadProjectFile(fileName, AddToRecentFiles | DisconnectVantel);
}

void MainWindow::on_action_Open_Recent_Project_triggered()
{
    const QStringList files = RecentCfgFiles().GetFiles();
    if (files.isEmpty()) {
        emit UserFeedback::GetInstance()->ShowDialogMessage({}, tr("No recent files found"),
                                                            UserFeedback::Information, false);
        return;
    }
    if (!ConfirmClose())
        return;
    RecentCfgFileDialog dialog(this);
    dialog.SetFiles(files);
    dialog.exec();
    if (!dialog.SelectedFile().isEmpty())
        LoadProjectFile(dialog.SelectedFile(), AddToRecentFiles | DisconnectVantel);
}

void MainWindow::on_action_Save_Project_triggered()
{
    FinishTyping();
    SaveProjectFile();
}

void MainWindow::on_action_Save_Project_As_triggered() { SaveProjectFileAs(); }

void MainWindow::on_action_Close_Project_triggered()
{
    if (ConfirmClose())
        CloseProject(false);
}

void MainWindow::on_action_Project_Archive_Manager_triggered()
{
    ArchiveManagerDialog dialog(&cfg, this);
    connect(&dialog, &ArchiveManagerDialog::Log, logWidget, &ZemLogWidget::Log);
    connect(&dialog, &ArchiveManagerDialog::UpdateCfg, this, [this] {
        if (cfg.LocalServer() && CoreOfProject() != checkedCore)
            SetValidIp(false); // until the probe has held the restored one against that in the FPGA
        UpdateCfg();
    });
    dialog.SetMode(ArchiveManagerDialog::ManageArchives);
    dialog.exec();
}
