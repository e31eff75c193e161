#pragma once

#include "config/main_app_cfg_archives.h"
#include "foundation/results/message_code.h"

#include <QSet>

/// A project: the debug core in the engineer's design, how to debug with it, and earlier states of both.
///
/// The sections stay where they are. What is listed in them, such as capture units, data groups and
/// conditions, is made anew by Reset(), Read() and RestoreArchive(): look it up again afterwards.
class MainAppCfgDB
{
public:
    enum TargetPlatforms : qint32 { Undefined = -1, ZpA = 0, ZpB = 1, ZpC = 2, Vantel = 3 };
    enum FlowTypes : qint32 { Netlist = 0, Rtl = 1 };
    enum MatchCriteria {
        MatchCoreInsertion = 1,
        MatchDesignDebugging = 2,
        MatchSystem = 4,
        MatchSections = 7,
        MatchArchives = 8,
        MatchAll = 15,
    };

    MainAppCfgDB();
    /// Starts a new project.
    void Reset();
    /// Adds what every new one begins with: the first FPGA of the catalogue, and a capture unit.
    void AddDefaults();

    void SetVendorName(const QString &name) { vendorName = name; }
    void SetTargetPlatform(TargetPlatforms value) { platform = value; }
    void SetTargetPlatform(const QString &name);
    TargetPlatforms TargetPlatform() const { return platform; }
    QString TargetPlatformName() const { return TargetPlatformName(platform); }
    static QString TargetPlatformName(int value);
    static int TargetPlatformCount();
    /// In bits per second. Reads the switches for developers, so ask once for each operation.
    quint64 MaxLineRateForTargetPlatform() const;
    void SetFlowType(FlowTypes value) { flow = value; }
    FlowTypes FlowType() const { return flow; }
    QString FlowTypeName() const;

    CfgDBProbesDictionary *ProbesDictionary() { return &sections.probes; }
    CfgDBCoreInsertion *CoreInsertion() { return &sections.coreInsertion; }
    CfgDBDesignDebugging *DesignDebugging() { return &sections.designDebugging; }
    CfgDBSystem *System() { return &sections.system; }
    MainAppCfgArchives *Archives() { return &archives; }

    /// After an edit of the capture units. Conditions that go with their probes stay in the archive of the
    /// core that still has them.
    void FollowCaptureUnits();
    /// Takes over the probes of a copy in which they were edited. The copy drops the unused ones.
    void UpdateProbes(MainAppCfgDB &edited);

    // The project file.
    /// What Write() and Read() return when they fail; else 0. The user has been told, with the reason.
    enum FileError : int {
        NotCreated = MessageCode::ProjectNotCreated,
        NotOpened = MessageCode::ProjectNotOpened, // a quiet Read() leaves it to the caller to tell
        NotRead = MessageCode::ProjectNotRead,
        NotWritten = MessageCode::ProjectNotSaved,
    };
    /// What happens to a file that isn't what this project last read or wrote, such as that of another
    /// project.
    enum ForeignFile {
        KeepForeignFile,    // with ".old" behind its name, and a warning
        ReplaceForeignFile, // somebody has agreed
    };
    /// Drops the probes that no data group uses. An old file stays whole until the new one is on the disk.
    int Write(const QString &path, ForeignFile foreignFile = KeepForeignFile);
    /// After a failure the project is as before. The function is called when there can't be one any more, but
    /// nothing has changed yet.
    int Read(const QString &path, bool quiet, bool skipArchives,
             const std::function<void()> &aboutToChange = {});
    /// Files inside the project's folder are named relative to it, when it is given.
    QByteArray GetByteArray(const QString &projectFolder = {});
    /// Whether the chosen parts differ from what was last written or read.
    bool ProjectChanged(int matchCriteria) const;
    /// From now on that compares with the present state.
    void TakeAsSaved()
    {
        lastSaved = sections;
        lastSavedPlan = plan;
    }

    const ProjectSections &Sections() const { return sections; }
    void MakeArchive(bool implemented) { archives.AddArchive(sections, implemented); }
    /// The design has another debug core now. See MainAppCfgArchives.
    void ArchiveCore(const ProjectSections &core, const ProjectSections &former)
    {
        archives.AddCore(core, former, flow == Netlist);
    }
    /// Before the archive is restored: the state that gives way to it becomes an archive, and so does a plan.
    void ArchiveReplaced(const MainAppCfgArchive &restored);
    // Both return the archive, or null when it isn't in the list.
    MainAppCfgArchive *RestoreArchive(int index);
    MainAppCfgArchive *RestoreArchive(const MainAppCfgArchive *archive);
    /// The archive that the program takes up by itself when the FPGA has this debug core, or -1.
    int GetArchiveIndex(const QUuid &uuid, quint16 ecoId) const;

    // While the next debug core is planned, the FPGA may have another one. For debugging the project then
    // describes that one, and keeps the plan beside it.
    /// Takes up the archive of the core in the FPGA.
    void DebugWith(const MainAppCfgArchive &archive);
    bool HasPlan() const { return plan.has_value(); }
    /// Before the next core is planned. Without a plan the project itself becomes one.
    void ReturnToPlan();
    /// What the next insertion goes on from.
    ProjectSections &Plan() { return plan ? *plan : sections; }

    // The session.
    /// Whether the program works with the local probe server.
    void SetLocalServer(bool value) { localServer = value; }
    bool LocalServer() const { return localServer; }
    /// The session's folder on the appliance.
    void setVantelTargetFolder(const QString &folder) { vantelTargetFolder = folder; }
    const QString &getVantelTargetFolder() const { return vantelTargetFolder; }

private:
    void LeaveCore(const std::function<void()> &change);

    QString vendorName;
    TargetPlatforms platform = Undefined;
    FlowTypes flow = Netlist;
    ProjectSections sections;
    std::optional<ProjectSections> plan; // none while it is the sections
    ProjectSections lastSaved;
    std::optional<ProjectSections> lastSavedPlan;
    QSet<size_t> knownFiles; // hashes of what this project has read or written
    MainAppCfgArchives archives;
    bool localServer = false;
    QString vantelTargetFolder;
};
