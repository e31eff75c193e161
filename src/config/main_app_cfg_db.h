#pragma once

#include "config/plan_and_cores.h"
#include "foundation/results/message_code.h"

#include <QHash>

/// A project: the plan of the next debug core, and the cores that were inserted, with how they are debugged.
/// PlanAndCores tells who edits which.
///
/// The plan and what belongs to it stay where they are. What is listed in them, such as capture units, data
/// groups and conditions, is made anew by Reset(), Read() and RestoreArchive(): look it up again afterwards.
class MainAppCfgDB
{
public:
    enum TargetPlatforms : qint32 { Undefined = -1, ZpA, ZpB, ZpC, Vantel, TargetPlatformCount };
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
    MainAppCfgDB(const MainAppCfgDB &) = delete;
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
    /// In bits per second. Reads the switches for developers, so ask once for each operation.
    quint64 MaxLineRateForTargetPlatform() const;
    void SetFlowType(FlowTypes value);
    FlowTypes FlowType() const { return flow; }
    QString FlowTypeName() const;

    PlanAndCores &States() { return states; }
    const PlanAndCores &States() const { return states; }
    /// What the insertion pages edit.
    ProjectSections &Plan() { return states.Plan(); }
    const ProjectSections &Plan() const { return states.Plan(); }
    /// What debugging works with: a core that was inserted, else the plan.
    ProjectSections &Debugged() { return states.Debugged(); }
    const ProjectSections &Debugged() const { return states.Debugged(); }
    CfgDBDesignDebugging *DesignDebugging() { return &Debugged().designDebugging; }
    const CfgDBDesignDebugging *DesignDebugging() const { return &Debugged().designDebugging; }
    MainAppCfgArchives *Archives() { return &states.Archives(); }
    const MainAppCfgArchives *Archives() const { return &states.Archives(); }

    /// After an edit of the plan's capture units, which may be debugged.
    void FollowCaptureUnits();
    /// Debugging takes over the probes of a copy in which they were edited. The copy drops the unused ones.
    void UpdateProbes(ProjectSections &edited);

    // The project file.
    /// What Write() and Read() return when they fail; else 0. The user has been told, with the reason.
    enum FileError : int {
        NotCreated = MessageCode::ProjectNotCreated,
        NotOpened = MessageCode::ProjectNotOpened, // a quiet Read() leaves it to the caller to tell
        NotRead = MessageCode::ProjectNotRead,
        NotWritten = MessageCode::ProjectNotSaved,
    };
    /// Whether there is another file than this project has last read or written there, such as that of
    /// another project or window, or a former version. One with the present content is none.
    bool IsForeign(const QString &path) { return IsForeign(path, path); }
    /// What happens to such a file.
    enum ForeignFile {
        KeepForeignFile,    // with ".old" behind its name, and a warning
        ReplaceForeignFile, // somebody has agreed
    };
    /// Drops the probes that no data group uses. An old file stays whole until the new one is on the disk.
    int Write(const QString &path, ForeignFile foreignFile = KeepForeignFile);
    /// After a failure the project is as before. The function is called when there can't be one any more, but
    /// nothing has changed yet. Without archives, the plan is the core that is debugged: build nothing from
    /// it.
    int Read(const QString &path, bool quiet, bool skipArchives,
             const std::function<void()> &aboutToChange = {});
    /// Files inside the project's folder are named relative to it, when it is given.
    QByteArray GetByteArray(const QString &projectFolder = {});
    /// Only the core that is debugged, in the form of a project without plan and archives.
    QByteArray GetByteArrayForProbe(const QString &projectFolder) const;
    /// Whether the chosen parts differ from what was last written or read.
    bool ProjectChanged(int matchCriteria) const;
    /// From now on that compares with the present state.
    void TakeAsSaved()
    {
        lastSavedPlan = states.Plan();
        lastSavedCore.reset();
        if (const ProjectSections *const core = states.Core())
            lastSavedCore = *core;
    }

    /// Of what debugging works with. That of an implemented core is its record. Only tests make one here; an
    /// insertion calls PlanAndCores::IsInserted().
    void MakeArchive(bool implemented) { states.AddArchive(states.Debugged(), implemented); }
    // Both return the archive, or null when it isn't in the list.
    MainAppCfgArchive *RestoreArchive(int index);
    MainAppCfgArchive *RestoreArchive(const MainAppCfgArchive *archive);
    /// The archive that the program takes up by itself when the FPGA has this debug core, or -1.
    int GetArchiveIndex(const QUuid &uuid, quint16 ecoId) const
    {
        return states.Archives().IndexOfCore({uuid, ecoId});
    }
    /// See PlanAndCores. To the user this is no change that asks for saving.
    void FollowCoreToDebug();

    // The session.
    /// Whether the program works with the local probe server.
    void SetLocalServer(bool value) { localServer = value; }
    bool LocalServer() const { return localServer; }
    /// The session's folder on the appliance.
    void setVantelTargetFolder(const QString &folder) { vantelTargetFolder = folder; }
    const QString &getVantelTargetFolder() const { return vantelTargetFolder; }

private:
    /// The file may have been taken from that path.
    bool IsForeign(const QString &file, const QString &path);
    QByteArray ToXml(const std::function<void(QXmlStreamWriter &)> &writeStates) const;

    QString vendorName;
    TargetPlatforms platform = Undefined;
    FlowTypes flow = Netlist;
    PlanAndCores states;
    ProjectSections lastSavedPlan;
    std::optional<ProjectSections> lastSavedCore;
    QHash<QString, size_t> knownFiles; // by path the hash of what was last read or written there
    bool localServer = false;
    QString vantelTargetFolder;
};
