#pragma once

#include "app/ch_project.h"
#include "app/core_in_fpga.h"
#include "app/main_app_arg_parser.h"
#include "app/neighbours.h"
#include "config/current_project.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/work_for.h"

#include <optional>
#include <QMainWindow>

class LogWindow;
class QStackedWidget;
class StatusIndicators;
class VtCfg;
class VtCfgLogicalUnit;
class ZemLogWidget;

/// The window of the program. It shows the open project, and wires together what works with it.
///
/// Its functions stand in seven files: main_window.cpp has the window's own life, main_window_form.cpp what
/// it shows, main_window_connections.cpp who hears whom, main_window_project.cpp what happens to the project,
/// main_window_appliance.cpp what the capture hardware reports, main_window_appliance_actions.cpp what
/// the user asks of it, and main_window_administration.cpp the windows that administer an appliance.
class MainWindow : public QMainWindow
{
    Q_OBJECT

public:
    enum LoadOption {
        Quiet = 1, // for callers that report the result themselves
        DisconnectVantel = 2,
        SendNow = 4,   // to the local probe server, before the call returns
        NotRecent = 8, // the list of recent projects stays as it is
    };
    Q_DECLARE_FLAGS(LoadOptions, LoadOption)

    /// The project, the log and the neighbours outlive the window.
    MainWindow(CurrentProject &project, LogWindow &log, Neighbours &neighbours,
               const MainAppArgParser &arguments);
    ~MainWindow() override;

    // Results are 0 or a message code. Relative paths count from the current folder of the process, which is
    // that of the open project.
    /// After a failure the open project stays.
    int LoadProjectFile(const QString &fileName, LoadOptions options);
    /// With connectionOnly the project closes on the appliance, but stays open here.
    void CloseProject(bool connectionOnly);
    /// The session's folder on the appliance.
    QString VantelTargetFolder() const { return cfg.getVantelTargetFolder(); }

public slots:
    /// For a signal: a kill may follow, so nobody is asked.
    void EndUnasked();
    /// For a script or a client. If the user is already being asked about the project, nobody waits for the
    /// answer any more.
    void CloseWith(int exitCode);
    /// Writes and opens a project without asking anything. The type is "netlist" or "rtl". After a failure
    /// the open project stays.
    int CreateProject(const QString &projectType, const QString &projectName,
                      const QString &destinationFolder, const QString &platformName);
    /// Asks for a name when there is none.
    int SaveProjectFile(bool *success = nullptr);
    /// For an insertion run. Debugging gets its core before the file is written.
    bool SaveInsertedCore();
    /// Asks for the name. Choosing none is no error.
    int SaveProjectFileAs(bool *success = nullptr);
    int SaveProjectFileAs(const QString &fileName, bool *success = nullptr);
    /// Empty while no project is open.
    QString GetProjectFile() const { return project.FilePath(); }
    /// For scripts: without the list of archives, which HasUnsavedChanges() counts, too.
    bool ProjectFileChanged() const;
    /// Shows the project as it is now.
    void UpdateCfg(bool showProgress = false);

signals:
    /// The program should end.
    void Closed(int exitCode);

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void BuildForm();
    void MakeActions();
    void MakeBars();
    void ConnectProject();
    void ConnectPages();
    void ConnectAppliance();
    void ConnectScripts();
    void ConnectVendorTool();
    void HandleCommandLineArguments();
    void StartAutomation();
    void UpdateButtonsAndMenus();
    void RaiseWindow();
    void TakeLeave();
    void ComeBack();
    void CheckNewSwVersion(bool showDialog);

    // The pages.
    void ShowCoreInsertion();
    void ShowDesignDebugging();
    bool ShowsPlan() const;
    void PrepareForScript(const QString &panel);
    void UpdateDesignDebugging(bool showProgress = false);

    // The project.
    /// For a script, only lost changes are worth a question.
    bool ConfirmClose();
    enum class EndOf { Project, Session };
    bool MayEndWork(EndOf end, const CaptureFilter &captures = AllCaptures);
    bool MayLeaveSession(const CaptureFilter &captures = AllCaptures);
    bool MayLoseChanges();
    bool HasUnsavedChanges() const;
    void KeepUnsavedChanges();
    void NothingIsUnsaved();
    void ReviewUnsavedCopies();
    bool MaySaveOverOthers();
    void FollowProjectFile();
    void ShowReplacedProject(CurrentProject::Replacement by);
    int TakeUpProject(const std::function<int()> &open, LoadOptions options);
    void UpdateAllButCoreInsertion(bool showProgress = false);
    void ShowProjectStatus();
    void UpdateDesignDebuggingCfg();
    int CreateProject(const QString &name, const MainAppCfgDB &choices,
                      MainAppCfgDB::ForeignFile foreignFile);
    int WriteProjectFile(const QString &name, MainAppCfgDB::ForeignFile foreignFile, bool *success);

    // What the capture hardware reports.
    void VantelConnected(bool connected);
    void UsbRuvirState(bool connected, bool inUse, const QString &name, quint32 vendorId, quint32 productId);
    void UsbRuvirUsed(bool used);
    void UsbRuvirEvent(bool attached, bool detached, const QString &name, quint32 vendorId,
                       quint32 productId);
    void PreCloseConnection(const QString &serialNr, quint32 logicalUnit);
    void IpLinkState(quint32 logicalUnitUuid, bool linkUp, const QString &serialNr);
    void IpInfo(quint32 logicalUnitUuid, bool matchingIpUuid, const QString &ipUuid, bool ecoCompatible,
                bool matchingEcoId, quint16 ecoId, const QString &projectIpUuid, quint16 projectEcoId,
                const QString &serialNr);
    bool ConcernsProject(const QString &serialNr, quint32 logicalUnit) const;
    void ReconnectFpga();
    void FollowCoreToDebug();
    bool ProbeLacksProject() const;
    void DebugWithCoreInFpga();
    void ShowNews(const QString &text, LogMessage::Type type);
    void WarnOfUnknownEco();

    bool ConnectRemoteVantel(bool showDialog);
    void ConnectLocalRuvir();
    void StartIbertIfNeeded();
    void EmitLinkChangedMessage(bool linkUp);
    void SetRuvirConnected(bool connected);
    void SetFpgaConnected(bool connected);
    void SetValidIp(bool valid);
    VtCfg *ClientCfg() const;
    const VtCfgLogicalUnit *UsedLogicalUnit() const;

    // The menus and the tool bar.
    void on_action_New_Project_triggered();
    void on_action_Open_Project_triggered();
    void on_action_Open_Recent_Project_triggered();
    void on_action_Save_Project_triggered();
    void on_action_Save_Project_As_triggered();
    void on_action_Close_Project_triggered();
    void on_action_Project_Archive_Manager_triggered();
    void on_action_Close_triggered();
    void on_action_Connect_Ruvir_triggered();
    void on_action_LogicalUnitMemConfig_triggered();
    void on_action_Firmware_Update_triggered();
    void on_action_Ibert_Mode_triggered();
    void on_action_Settings_triggered();
    void on_action_Browse_Remote_Files_triggered();
    void on_action_Emergency_triggered();
    void on_action_Options_triggered();
    void on_action_Select_Target_Platform_triggered();
    void on_action_Check_for_updates_triggered();
    void on_action_Knowledge_Base_triggered();
    void on_action_About_triggered();

    CurrentProject &project;
    MainAppCfgDB &cfg = *project.Cfg();
    LogWindow &logWindow;
    Neighbours &neighbours;
    const MainAppArgParser arguments;
    chProject projectHandler{this};
    CoreInFpga coreInFpga{cfg};
    QString newsOfCore;             // that the user will read on the debugging page
    bool closingProject = false;    // the pages are left alone meanwhile
    bool asking = false;            // whether the project may be given up
    bool askedAboutChanges = false; // when MayLoseChanges last found some
    quint64 clicksWhenSaved = 0;
    /// While a line of the console is at work: the project as it was before. Empty when that was saved.
    std::optional<QByteArray> unsavedBeforeLine;
    int exitCode = 0;

    // These are children of the window.
    QStackedWidget *stackedWidget = nullptr; // the first page is the one for no project
    ZemLogWidget *logWidget = nullptr;
    StatusIndicators *statusIndicators = nullptr;
    QList<QAction *> openActions;    // enabled unless the probe is in use
    QList<QAction *> projectActions; // enabled while a project is open
};

Q_DECLARE_OPERATORS_FOR_FLAGS(MainWindow::LoadOptions)
