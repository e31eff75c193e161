#pragma once

#include "config/main_app_cfg_archives.h"

/// A project: the debug core in the engineer's design, how to debug with it, and earlier states of both.
///
/// The sections stay where they are. What is listed in them, such as capture units, data groups and
/// conditions, is made anew by Reset(), Read() and RestoreArchive(): look it up again afterwards.
class MainAppCfgDB
{
public:
    enum TargetPlatforms : qint32 { Undefined = -1, ZpA = 0, ZpB = 1, ZpC = 2, Vantel = 3 };
    enum FlowTypes : qint32 { Netlist = 0, Rtl = 1 };
    enum MatchCriteria { MatchCoreInsertion = 1, MatchDesignDebugging = 2, MatchSystem = 4 };

    MainAppCfgDB();
    /// Starts a new project.
    void Reset();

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

    /// Takes over the probes of a copy in which they were edited. The copy drops the unused ones.
    void UpdateProbes(MainAppCfgDB &edited);

    // The project file.
    /// What Write() and Read() return when they fail; else 0. The user has been told, with the reason.
    enum FileError : quint32 {
        NotCreated = 0x80010001,
        NotOpened = 0x80010002, // a quiet Read() leaves it to the caller to tell
        NotRead = 0x80010003,
        NotWritten = 0x80010004,
    };
    /// Drops the probes that no data group uses. An old file stays whole until the new one is on the disk.
    quint32 Write(const QString &path);
    quint32 Read(const QString &path, bool quiet, bool skipArchives);
    QByteArray GetByteArray();
    /// Whether the chosen sections differ from what was last written or read. Archives don't count.
    bool ProjectChanged(int matchCriteria) const;

    void MakeArchive(bool implemented) { archives.AddArchive(sections, implemented); }
    /// Returns the archive, or null when there is none.
    MainAppCfgArchive *RestoreArchive(int index);
    /// Restores the archive that equals this one.
    MainAppCfgArchive *RestoreArchive(const MainAppCfgArchive *archive);
    /// The first archive of this debug core, or -1.
    int GetArchiveIndex(const QUuid &uuid, quint16 ecoId) const;

    // The session.
    /// Whether the program works with the local probe server.
    void SetLocalServer(bool value) { localServer = value; }
    bool LocalServer() const { return localServer; }
    /// The session's folder on the appliance.
    void setVantelTargetFolder(const QString &folder) { vantelTargetFolder = folder; }
    const QString &getVantelTargetFolder() const { return vantelTargetFolder; }

private:
    QString vendorName;
    TargetPlatforms platform = Undefined;
    FlowTypes flow = Netlist;
    ProjectSections sections;
    ProjectSections lastSaved;
    MainAppCfgArchives archives;
    bool localServer = false;
    QString vantelTargetFolder;
};
