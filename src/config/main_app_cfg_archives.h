#pragma once

#include "config/project_sections.h"

#include <functional>
#include <QDateTime>

/// A snapshot of a project, to go back to.
class MainAppCfgArchive
{
public:
    /// Dated now. Like the project's file, it lacks the probes that no data group uses.
    explicit MainAppCfgArchive(const ProjectSections &state) : sections(state)
    {
        sections.DropUnusedProbes();
    }

    /// May be empty.
    void SetName(const QString &value) { name = value; }
    const QString &Name() const { return name; }
    const QDate &Date() const { return date; }
    const QTime &Time() const { return time; }
    /// Whether the debug core that it describes is in the design.
    void SetImplemented(bool value) { implemented = value; }
    bool Implemented() const { return implemented; }

    void SetSections(const ProjectSections &state) { sections = state; }
    const ProjectSections &Sections() const { return sections; }
    const CfgDBCoreInsertion *CoreInsertion() const { return &sections.coreInsertion; }
    const CfgDBDesignDebugging *DesignDebugging() const { return &sections.designDebugging; }
    const CfgDBSystem *System() const { return &sections.system; }

    /// Whatever the time of the day.
    bool operator==(const MainAppCfgArchive &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const QString &projectFolder);

private:
    QString name;
    QDate date = QDate::currentDate();
    NotCompared<QTime> time = QTime::currentTime();
    bool implemented = false;
    ProjectSections sections;
};

/// The snapshots of a project, the oldest first. Beyond the maximum the oldest ones go, but never the last
/// one of the debug core that the FPGA has.
class MainAppCfgArchives
{
public:
    /// What the engineer can choose as the maximum.
    static constexpr quint32 maximums[] = {1, 5, 10, 15, 20, 25, 50, 100};

    MainAppCfgArchives() = default;
    MainAppCfgArchives(const MainAppCfgArchives &) = default;
    MainAppCfgArchives &operator=(const MainAppCfgArchives &other);

    /// Called after every change of the list, but not when the whole project is emptied or read. A copy has
    /// none.
    void SetListener(const std::function<void()> &told) { *listener = told; }
    /// Whether the list was changed since this was last called with false.
    bool IsChanged() const { return changed; }
    void SetChanged(bool value) { changed = value; }

    /// Removes the archives; the maximum stays.
    void Reset() { archives.Clear(); }

    /// Counts from the next archive on.
    void SetMaxArchives(quint32 count);
    quint32 MaxArchives() const { return maxArchives; }

    int NrOfArchives() const { return archives.Count(); }
    /// Null for an index outside the list.
    MainAppCfgArchive *Archive(int index) const { return archives.At(index); }
    int IndexOf(auto fits) const { return archives.IndexOf(fits); }
    int IndexOfArchive(const MainAppCfgArchive *archive) const
    {
        return IndexOf([&](const MainAppCfgArchive &item) { return &item == archive; });
    }
    /// The archive from which the names of this debug core's probes come, or -1. What was edited after an
    /// insertion still has that core's UUID, so only what was inserted counts. The last one has the latest
    /// triggers.
    int IndexOfInserted(const QUuid &uuid, quint16 ecoId) const;
    /// Whether an archive says that this debug core is in the design.
    bool IsInserted(const CfgDBCoreInsertion &core) const;

    /// What the FPGA has reported last, whatever the project. The file keeps it, since the next core may be
    /// planned without the board.
    void SetCoreInFpga(const QUuid &uuid, quint16 ecoId) { *coreInFpga = {uuid, ecoId}; }

    void AddArchive(const ProjectSections &state, bool implemented);

    // A debug core on its way into the design. Its archive comes first in the list, so that none goes for it.
    void AnnounceCore(const ProjectSections &core);
    /// False when its archive has gone.
    bool WithdrawCore(const ProjectSections &core);
    /// The design has this core now, announced or not. The FPGA keeps the project's former one until the next
    /// bitstream is loaded, so the last archive of that one stays, and gets what was set up since.
    void AddCore(const ProjectSections &core, const ProjectSections &former, bool netsKnown);
    /// The last archive of this state's core gets what was set up since. One with a name, of the engineer's
    /// or "Replaced", stays as it is, and a new one follows it. Returns the archive, or null when the core
    /// has none.
    const MainAppCfgArchive *KeepLaterUse(const ProjectSections &state, bool netsKnown);

    /// Keeps the state that gives way to an archive. No other goes for it than the former one of the same
    /// core.
    void AddReplaced(const ProjectSections &state, const MainAppCfgArchive &restored);
    void Rename(MainAppCfgArchive &archive, const QString &name);
    /// An index outside the list removes nothing.
    void RemoveArchive(int index);

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const QString &projectFolder);

private:
    /// The last one of that core, or null.
    const MainAppCfgArchive *ArchiveInFpga() const;
    /// The maximum grows rather than lose this archive, or the newest one.
    void RemoveOldest(const MainAppCfgArchive *needed = nullptr);
    /// To what the engineer could choose.
    void GrowMaximum(int count);
    std::unique_ptr<MainAppCfgArchive> TakeAnnounced(const ProjectSections &core);
    void TellListener();

    OwnedList<MainAppCfgArchive> archives;
    quint32 maxArchives = 1;
    bool changed = false;
    NotCopied<std::pair<QUuid, quint16>> coreInFpga;
    NotCopied<std::function<void()>> listener;
};
