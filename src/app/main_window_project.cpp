#include "app/dialogs/new_project_dialog.h"
#include "app/dialogs/recent_cfg_file_dialog.h"
#include "app/dialogs/recent_cfg_files.h"
#include "app/dialogs/save_changes_dialog.h"
#include "app/main_window.h"
#include "app/project_file_name.h"
#include "app/save_with_captures.h"
#include "app/status_indicators.h"
#include "config/archive_manager/archive_manager_dialog.h"
#include "debugging/page/multi_capture_widget.h"
#include "foundation/files/replace_file.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/may_replace_file.h"
#include "foundation/widgets/session_log.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/run/run_insertion.h"

#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QListView>
#include <QScopedValueRollback>
#include <QScopeGuard>
#include <QStackedWidget>

/// Qt selects each entry whose name the typing passes, and lets go of it only while the field has the focus:
/// not when the list of completions has taken that. Then "t.vpf" would lead into the folder "t".
static void CountOnlyWhatIsTyped(QFileDialog &dialog)
{
    auto *const name = dialog.findChild<QLineEdit *>("fileNameEdit");
    const auto *const list = dialog.findChild<QListView *>("listView");
    if (!name || !list) // the desktop brings a dialog of its own
        return;
    QObject::disconnect(name, SIGNAL(textChanged(QString)), &dialog, SLOT(_q_autoCompleteFileName(QString)));
    QObject::connect(name, &QLineEdit::textEdited, list->selectionModel(),
                     &QItemSelectionModel::clearSelection);
}

/// Empty when nobody has chosen one.
static QString AskForProjectFile(QWidget *parent, const QString &title, const QString &start,
                                 QFileDialog::AcceptMode mode)
{
    if (!WorkFor::CanAsk())
        return {};
    const QFileInfo startFile(start);
    const bool startsInFolder = startFile.isDir();
    QFileDialog dialog(parent, title, startsInFolder ? start : startFile.path(),
                       QObject::tr("Project files (*.vpf);;All files (*)"));
    dialog.setAcceptMode(mode);
    dialog.setFileMode(mode == QFileDialog::AcceptOpen ? QFileDialog::ExistingFile : QFileDialog::AnyFile);
    dialog.setDefaultSuffix("vpf");
    dialog.setOption(QFileDialog::DontConfirmOverwrite); // it doesn't know the name that is written
    if (!startsInFolder)
        dialog.selectFile(startFile.fileName());
    CountOnlyWhatIsTyped(dialog);
    return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

/// After a dialog has asked about an existing file. Without boxes nobody was asked.
static MainAppCfgDB::ForeignFile AgreedByUser()
{
    return WorkFor::CanAsk() ? MainAppCfgDB::ReplaceForeignFile : MainAppCfgDB::KeepForeignFile;
}

/// What was given up unasked lies beside its project, under this name with ".vpf", "2.vpf" and so on.
static QString UnsavedName(const QFileInfo &project)
{
    return project.path() + '/' + project.completeBaseName() + "_unsaved";
}

/// The end of a copy for somebody who doesn't want to be asked. Whoever goes on with it as a project saves it
/// without this.
static constexpr char replaceable[] = "<!-- A later copy of unsaved changes replaces this one. -->\n";

/// Until somebody saves the project: after a shut-down nobody has read the log that told of it. Of the
/// replaceable copies only the last one is left, and not before now, since somebody may go back to it first.
void MainWindow::ReviewUnsavedCopies()
{
    const QFileInfo project(GetProjectFile());
    const QRegularExpression name(
        '^' + QRegularExpression::escape(QFileInfo(UnsavedName(project)).fileName()) + "[0-9]*\\.vpf$");
    bool hasLast = false;
    for (const QString &found : project.dir().entryList(QDir::Files, QDir::Time).filter(name)) {
        QFile copy(project.dir().filePath(found));
        if (copy.open(QIODevice::ReadOnly) && copy.readAll().endsWith(replaceable) &&
            std::exchange(hasLast, true))
            copy.remove();
        else if (QFileInfo(copy).lastModified() > project.lastModified())
            logWidget->Log(tr("Changes that weren't saved are kept in \"%1\".").arg(copy.fileName()),
                           ZemLog::Warning);
    }
}

/// Reads or writes a project, and goes on with it.
int MainWindow::TakeUpProject(const std::function<int()> &open, LoadOptions options)
{
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    const auto restoreCursor = qScopeGuard(&QGuiApplication::restoreOverrideCursor);
    if (const int result = open())
        return result;
    ReviewUnsavedCopies();

    const QString path = GetProjectFile();
    if (options & DisconnectVantel && !neighbours.vantelIntf.getLocalServer())
        neighbours.vantelIntf.Disconnect();
    if (path.isEmpty() || path != GetProjectFile()) // events have been delivered
        return 0;
    if (!(options & NotRecent))
        RecentCfgFiles().AppendFile(path);
    {
        const QSignalBlocker pageStays(neighbours.coreInsertion);
        neighbours.coreInsertion.on_linkCfg_pushButton_clicked();
    }
    UpdateButtonsAndMenus();
    stackedWidget->setCurrentWidget(&neighbours.designDebugging);
    neighbours.vantelIntf.ProjectFileLoaded(path, options & SendNow);
    return 0;
}

int MainWindow::LoadProjectFile(const QString &fileName, LoadOptions options)
{
    const QString path = QFileInfo(fileName).absoluteFilePath();
    return TakeUpProject([&] { return project.Open(path, options & Quiet); }, options);
}

int MainWindow::CreateProject(const QString &projectType, const QString &projectName,
                              const QString &destinationFolder, const QString &platformName)
{
    MainAppCfgDB choices;
    choices.SetFlowType(projectType == "netlist" ? MainAppCfgDB::Netlist : MainAppCfgDB::Rtl);
    choices.SetTargetPlatform(platformName);
    return CreateProject(destinationFolder + '/' + projectName, choices, MainAppCfgDB::KeepForeignFile);
}

int MainWindow::CreateProject(const QString &name, const MainAppCfgDB &choices,
                              MainAppCfgDB::ForeignFile foreignFile)
{
    const QString path = QFileInfo(CompleteProjectFileName(name)).absoluteFilePath();
    return TakeUpProject(
        [&] { return project.Create(path, choices.FlowType(), choices.TargetPlatform(), foreignFile); },
        DisconnectVantel);
}

/// Title and session log are those of the open project's file.
void MainWindow::FollowProjectFile()
{
    const QString path = GetProjectFile();
    setWindowTitle(path.isEmpty() ? appName : QString("%1 - %2").arg(appName, path));
    neighbours.tclConsole.setWindowTitle(windowTitle());
    neighbours.coreInsertion.ShowPaths();
    logWidget->LogToFile(!path.isEmpty(), path.isEmpty() ? QString() : MakeLogFileName(path), ZemLog::Html);
    if (!path.isEmpty())
        logWidget->Log(SessionLogGreeting(), ZemLog::Info); // again, as the head of that file
}

void MainWindow::ShowReplacedProject(CurrentProject::Replacement by)
{
    using By = CurrentProject::Replacement;
    if (by == By::Plan) {
        neighbours.coreInsertion.UpdateCfg();
        return ShowProjectStatus();
    }
    const bool opened = by == By::Project && !GetProjectFile().isEmpty();
    if (by != By::Core) {
        coreInFpga.ProjectIsChosen();
        newsOfCore.clear();
    }
    if (by == By::Project) {
        NothingIsUnsaved();
        neighbours.coreInsertion.SetCfg(&cfg, std::bind_front(&MainWindow::SaveInsertedCore, this));
    } else {
        SetValidIp(coreInFpga.IsValid());
        neighbours.vantelConnection.AimAtSession();
    }
    if (by == By::Archive) {
        WarnOfUnknownEco();
        if (const QString mismatch = coreInFpga.Mismatch(); !mismatch.isEmpty())
            logWidget->Log(mismatch, ZemLog::Warning);
    }
    if (by != By::Core)
        neighbours.coreInsertion.UpdateCfg();
    UpdateAllButCoreInsertion(opened && WorkFor::CanAsk());
    if (by == By::Archive || (by == By::Core && coreInFpga.IsValid())) { // else nobody captures with it
        neighbours.vantelConnection.TellCaptureMemory();
        neighbours.designDebugging.CaptureMemoryChanged();
    }
    if (GetProjectFile().isEmpty())
        stackedWidget->setCurrentIndex(0);
    UpdateButtonsAndMenus();
}

int MainWindow::SaveProjectFile(bool *success)
{
    const QString path = GetProjectFile();
    if (path.isEmpty())
        return SaveProjectFileAs(success);
    // A project that was opened without the usual extension gets it now.
    const QString completed = CompleteProjectFileName(path);
    if (completed == path)
        return WriteProjectFile(path, MainAppCfgDB::KeepForeignFile, success);
    return WriteProjectFile(MayReplaceFile(completed, this) ? completed : QString(), AgreedByUser(), success);
}

bool MainWindow::SaveInsertedCore()
{
    FollowCoreToDebug();
    bool saved = false;
    SaveProjectFile(&saved);
    return saved;
}

int MainWindow::SaveProjectFileAs(bool *success)
{
    QString fileName = GetProjectFile();
    do {
        fileName = AskForProjectFile(this, tr("Save Project File"), fileName, QFileDialog::AcceptSave);
    } while (!fileName.isEmpty() && !MayReplaceFile(CompleteProjectFileName(fileName), this));
    // Who agreed to replace their own project hasn't agreed to lose another window's version of it.
    const bool isOwn = QFileInfo(CompleteProjectFileName(fileName)) == QFileInfo(GetProjectFile());
    if (isOwn && !MaySaveOverOthers())
        fileName.clear();
    return WriteProjectFile(fileName, isOwn ? MainAppCfgDB::KeepForeignFile : AgreedByUser(), success);
}

int MainWindow::SaveProjectFileAs(const QString &fileName, bool *success)
{
    return WriteProjectFile(fileName, MainAppCfgDB::KeepForeignFile, success);
}

/// After a failure everything is as before. An empty name is the choice to write nothing.
int MainWindow::WriteProjectFile(const QString &name, MainAppCfgDB::ForeignFile foreignFile, bool *success)
{
    const QString path = QFileInfo(CompleteProjectFileName(name)).absoluteFilePath();
    const int result =
        name.isEmpty() ? 0 : SaveWithCaptures(project, path, foreignFile, neighbours.designDebugging, this);
    const bool written = !name.isEmpty() && result == 0;
    if (success)
        *success = written;
    if (written) {
        NothingIsUnsaved();
        RecentCfgFiles().AppendFile(path);
        UpdateButtonsAndMenus(); // there may have been no project before
    }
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
    project.Close();
}

bool MainWindow::ProjectFileChanged() const
{
    return !GetProjectFile().isEmpty() && cfg.ProjectChanged(MainAppCfgDB::MatchSections);
}

/// What is typed reaches the project when its field is left, and neither tool bar nor shortcut takes the
/// focus.
static void FinishTyping()
{
    if (auto *field = qobject_cast<QLineEdit *>(QApplication::focusWidget()))
        field->clearFocus();
}

/// Whether the open project may be given up.
bool MainWindow::ConfirmClose()
{
    const QScopedValueRollback guard(asking, true);
    FinishTyping();
    return (!WorkFor::CanTell() || MayEndWork(EndOf::Project)) && MayLoseChanges();
}

/// Whether all may end that would end now.
bool MainWindow::MayEndWork(EndOf end, const CaptureFilter &captures)
{
    QStringList ending;
    if (end == EndOf::Project && neighbours.coreInsertion.GetRunInsertion()->GetRunning())
        ending +=
            tr("The insertion run ends with the project, and so does all that it has started in Vivado.");
    if (end == EndOf::Project && neighbours.coreInsertion.IsBusy())
        ending += tr("The ECO ends with the project, and may leave the design in Vivado changed.");
    else if (end == EndOf::Project && neighbours.coreInsertion.HasPreparedEco())
        ending += tr("The ECO that you have prepared wasn't run. It goes with the project.");
    if (!neighbours.captureControl.RunningPlaces(captures).isEmpty())
        ending += tr("A capture is running or waits for its trigger. It would leave no waves.");
    if (neighbours.captureControl.AnyUnfetched(captures))
        ending += tr("A capture waits for its download. Its waves would be lost.");
    QWidget *const front = QApplication::activeModalWidget();
    return ending.isEmpty() ||
           ZemMsgBox::question(front ? front : this, tr("Work Is Going On"),
                               ending.join('\n') + '\n' + tr("Go on and end it?"),
                               ZemMsgBox::Yes | ZemMsgBox::No, ZemMsgBox::No) == ZemMsgBox::Yes;
}

/// What runs there is stopped first: tracking would take its end for a lost connection.
bool MainWindow::MayLeaveSession(const CaptureFilter &captures)
{
    if (!MayEndWork(EndOf::Session, captures))
        return false;
    neighbours.designDebugging.MultiCapture()->StopCapture(captures);
    neighbours.captureControl.ForgetUnfetched(captures);
    return true;
}

bool MainWindow::HasUnsavedChanges() const
{
    return !GetProjectFile().isEmpty() && cfg.ProjectChanged(MainAppCfgDB::MatchAll);
}

void MainWindow::NothingIsUnsaved()
{
    clicksWhenSaved = WorkFor::Clicks();
    if (unsavedBeforeLine)
        unsavedBeforeLine->clear();
}

/// For whoever gives the project up without a question, as scripts, clients and signals do: what somebody has
/// edited by hand can be had back. Their own edits don't count, or each run of a script would leave a file.
void MainWindow::KeepUnsavedChanges()
{
    if (WorkFor::Clicks() == clicksWhenSaved || !HasUnsavedChanges())
        return;
    const QFileInfo project(GetProjectFile());
    QByteArray content = unsavedBeforeLine.value_or(cfg.GetByteArray(project.path()));
    if (content.isEmpty())
        return;
    if (WorkFor::Now() == WorkFor::Click)
        content += replaceable;
    QString copy = TemporaryName(UnsavedName(project)), reason;
    const bool kept = ReplaceFile(copy, content, &reason);
    if (kept) {
        GiveFreeName(copy, UnsavedName(project), ".vpf"); // another window may end at this moment
        NothingIsUnsaved();                               // a second signal may follow
    }
    logWidget->Log(
        kept ? tr("The project was given up with unsaved changes. They are kept in \"%1\".").arg(copy)
             : tr("The project was given up with unsaved changes, which couldn't be kept: %1").arg(reason),
        ZemLog::Warning);
}

/// Whoever clicks is asked before the version of another window or program is replaced. Nobody holds up a
/// script: what it replaces is kept, and the log tells of it.
bool MainWindow::MaySaveOverOthers()
{
    const QString path = GetProjectFile();
    if (!WorkFor::CanTell() || !cfg.IsForeign(path))
        return true;
    const auto answer = ZemMsgBox::question(
        this, tr("Project File Has Changed"),
        tr("Another window or program has changed \"%1\".\n"
           "Replace it with your version? The other one stays beside it, with \".old\" behind its name.\n"
           "To keep both as projects, press 'No' and use \"Save Project As\".")
            .arg(QFileInfo(path).fileName()),
        ZemMsgBox::Yes | ZemMsgBox::No, ZemMsgBox::No);
    return answer == ZemMsgBox::Yes && path == GetProjectFile(); // a script may have opened another one
}

/// Saves the changes when that is wanted.
bool MainWindow::MayLoseChanges()
{
    if (!HasUnsavedChanges())
        return true;
    SaveChangesDialog dialog(this);
    askedAboutChanges = dialog.Asks();
    if (dialog.exec() == QDialog::Rejected)
        return false;
    if (!dialog.SaveProjectFile() || !HasUnsavedChanges()) // a script may have saved or closed it meanwhile
        return true;
    if (!MaySaveOverOthers())
        return false;
    bool saved = false;
    SaveProjectFile(&saved);
    if (saved)
        return true;
    QCoreApplication::sendPostedEvents(&logWindow); // first the box that says why
    logWindow.Log(tr("The project \"%1\" has changes that could not be saved.").arg(GetProjectFile()),
                  ZemLog::Error);
    return ZemMsgBox::question(
               this, tr("Project Not Saved"),
               tr("The changes of the project could not be saved.\nGo on without saving them?"),
               ZemMsgBox::Yes | ZemMsgBox::No, ZemMsgBox::No) == ZemMsgBox::Yes;
}

void MainWindow::UpdateCfg(bool showProgress)
{
    neighbours.coreInsertion.UpdateCfg();
    UpdateAllButCoreInsertion(showProgress);
}

/// For news that changes nothing on that page: its refresh would take a script's selection away.
void MainWindow::UpdateAllButCoreInsertion(bool showProgress)
{
    ShowProjectStatus();
    UpdateDesignDebuggingCfg();
    UpdateDesignDebugging(showProgress);
}

/// Of what the page shows: the plan, or the core that is debugged.
void MainWindow::ShowProjectStatus()
{
    QString flow;
    QString fpgaLink;
    if (!GetProjectFile().isEmpty()) {
        const CfgDBLinkSettings &link =
            *(ShowsPlan() ? cfg.Plan().coreInsertion : cfg.Debugged().coreInsertion).LinkSettings();
        flow = cfg.FlowTypeName();
        if (const quint64 lineRate = link.RefClockSettings()->LineRate()) // a new project has none yet
            fpgaLink = tr("%1 transceivers at %2 Gb/s")
                           .arg(link.UpstreamSettings()->NrTransceiverLinks())
                           .arg(HzUInt2GHzStr(lineRate));
    }
    statusIndicators->SetTargetPlatform(cfg.TargetPlatformName());
    statusIndicators->SetFlowType(flow);
    statusIndicators->SetFpgaLink(fpgaLink);
}

/// Each capture unit has settings for debugging. The page must not keep those of a unit that has gone.
void MainWindow::UpdateDesignDebuggingCfg()
{
    CfgDBDesignDebugging &debugging = *cfg.DesignDebugging();
    cfg.FollowCaptureUnits();
    for (int i = 0; i < debugging.NrOfCaptureUnits(); ++i)
        debugging.CaptureUnitSettingsByIndex(i)->SetVantelIntf(&neighbours.vantelIntf);
    neighbours.designDebugging.Rebind();
}

void MainWindow::on_action_New_Project_triggered()
{
    if (!ConfirmClose())
        return;
    MainAppCfgDB choices;
    NewProjectDialog dialog(&choices, this);
    if (dialog.exec() == QDialog::Accepted)
        CreateProject(dialog.GetProjectFile(), choices, AgreedByUser());
}

void MainWindow::on_action_Open_Project_triggered()
{
    if (!ConfirmClose())
        return;
    const QString start = GetProjectFile().isEmpty()
                              ? AppVolatileSettings::GetInstance()->Value(VolatileKeys::ProjectFolder)
                              : GetProjectFile();
    const QString fileName = AskForProjectFile(this, tr("Open Project File"), start, QFileDialog::AcceptOpen);
    if (!fileName.isEmpty())
        LoadProjectFile(fileName, DisconnectVantel);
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
        LoadProjectFile(dialog.SelectedFile(), DisconnectVantel);
}

void MainWindow::on_action_Save_Project_triggered()
{
    FinishTyping();
    if (MaySaveOverOthers())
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
    ArchiveManagerDialog dialog(project, this, ShowsPlan());
    connect(&dialog, &ArchiveManagerDialog::Log, logWidget, &ZemLogWidget::Log);
    dialog.exec();
}
