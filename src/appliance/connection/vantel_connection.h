#pragma once

#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/capture_target.h"
#include "foundation/logging/zem_log.h"

class MainAppCfgDB;
class VantelClientIntf;
class VantelConnectionUi;
class VtCfgLink;
class VtCfgLogicalUnit;
class VtCfgSession;

/// The way from an appliance that can be reached to one that holds the open project.
///
/// For the GUI thread, which delivers events while the appliance is asked.
class VantelConnection : public QObject
{
    Q_OBJECT

public:
    /// The project and the interface outlive it.
    VantelConnection(MainAppCfgDB *project, VantelClientIntf *vantelIntf, QObject *parent = nullptr);
    ~VantelConnection() override;

    /// Asked before the user leaves the sessions with these captures.
    using MayLeaveSession = std::function<bool(const CaptureFilter &captures)>;
    /// Sends the open project when a session is held. With the function the user first chooses appliance and
    /// session. Returns 0, or the code of what failed; the user has been told by then.
    int Run(const MayLeaveSession &mayLeaveSession = {});
    /// The login with the project's session, else the latest; null when there is none.
    VtCfgLink *ProjectLink() const;
    /// Its panel, which is shown only while the user chooses.
    VantelConnectionUi *getVantelConnectionUi();
    /// Brings the project in line with the session that is held, and with the captures of a reconnected one.
    void UpdateSessionAndStateFromVantel();
    /// The same for an archive that takes the project's place in the middle of a session. Delivers no events.
    void AimAtSession();
    /// Another core or an archive has its own share of memory for each unit. One without any gets it.
    void TellCaptureMemory();

    // For scripts. Without a link or a session the two updates do nothing.
    /// Gives the session the open project, and returns as Run does. A capture may have outlived the project
    /// or the program that started it: those that still run are followed, and in a reconnected session those
    /// that have ended are taken up, too.
    int BringProject(const VtCfgLink *link, bool reconnected);
    /// Aims the capture units at the session's first logical unit. A project without any capture memory gets
    /// that unit's, and is saved.
    void UpdateFromSessionInfo(const VtCfgLink *link);
    /// Emits StartStateTracking for each capture unit whose configuration the appliance still has; with the
    /// project's settings kept, only for those that still run.
    void UpdateFromCaptureStates(const VtCfgLink *link, bool keepSettings = false);

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
    /// The project has changed, and has to be written.
    void SaveProjectFile();
    /// The appliance holds the project file now.
    void ProjectFileSent();
    /// A capture was found running on the appliance with this configuration.
    void StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &configuration,
                            bool keepSettings = false);

private:
    void AimAt(const VtCfgLink *link);
    /// Gives each logical unit of the session its project.
    int SendProjectFileToVantel(const VtCfgLink *link, const QString &path);
    int SendToUnit(const VtCfgLink &link, const VtCfgSession &session, VtCfgLogicalUnit &unit,
                   const QString &path, bool isOpenProject);
    int Report(int code, const QString &detail = {});
    void MarkRemoteDatabases(bool openable);

    MainAppCfgDB *project;
    VantelClientIntf *vantelIntf;
    std::unique_ptr<VantelConnectionUi> panel; // made when it is first wanted
};
