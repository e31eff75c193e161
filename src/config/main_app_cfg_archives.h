#pragma once

#include "config/project_sections.h"

#include <functional>
#include <QDateTime>

/// A state of a project, to go back to. See PlanAndCores.
class MainAppCfgArchive
{
public:
    enum class Kind {
        Idea,      // a snapshot of a plan whose core isn't in the design
        Snapshot,  // of an inserted core
        Record,    // of an inserted core, made by the insertion. Debugging edits it.
        Announced, // of a core on its way into the design. Then a record takes its place, and its name.
    };

    /// Dated now. Like the project's file, it lacks the probes that no data group uses.
    MainAppCfgArchive(const ProjectSections &state, Kind kind) : kind(kind) { SetSections(state); }

    /// May be empty. An archive with a name is the engineer's: nobody else removes it.
    const QString &Name() const { return name; }
    const QDate &Date() const { return date; }
    const QTime &Time() const { return time; }
    /// As the project's file has them, and the user reads them.
    static constexpr char dateFormat[] = "yyyy.MM.dd";
    static constexpr char timeFormat[] = "hh:mm:ss";
    void SetKind(Kind value) { kind = value; }
    Kind GetKind() const { return kind; }
    bool IsRecord() const { return kind == Kind::Record; }
    /// Whether the debug core that it describes is in the design.
    bool Implemented() const { return kind == Kind::Record || kind == Kind::Snapshot; }
    /// When it came into the design: a core from the cache may have captured before, with other nets.
    void SetInsertionTime(const QString &time) { insertionTime = time; }
    const QString &InsertionTime() const { return insertionTime; }
    /// What the ECO flow keeps of the nets on the core's pins. May be empty.
    void SetNets(const QString &value) { nets = value; }
    const QString &Nets() const { return nets; }
    /// How texts for the user tell it from others. A core from before an ECO has the same UUID.
    QString Description() const;

    void SetSections(const ProjectSections &state)
    {
        sections = state;
        sections.DropUnusedProbes();
    }
    const ProjectSections &Sections() const { return sections; }
    ProjectSections &Sections() { return sections; }
    const CfgDBCoreInsertion *CoreInsertion() const { return &sections.coreInsertion; }
    const CfgDBDesignDebugging *DesignDebugging() const { return &sections.designDebugging; }
    const CfgDBSystem *System() const { return &sections.system; }

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const QString &projectFolder);

private:
    friend class MainAppCfgArchives; // gives the name, which is a change to save

    // The archive's own. What is archived, restored and compared is the state below alone.
    QString name;
    QDate date = QDate::currentDate();
    QTime time = QTime::currentTime();
    Kind kind;
    QString insertionTime;
    QString nets;

    ProjectSections sections;
};

/// The archives of a project, the oldest first. Only the engineer removes one, but for the records of former
/// cores: beyond the maximum the oldest of these go.
class MainAppCfgArchives
{
public:
    /// What the engineer can choose as the maximum.
    static constexpr quint32 maximums[] = {1, 5, 10, 15, 20, 25, 50, 100};

    MainAppCfgArchives() = default;
    MainAppCfgArchives(const MainAppCfgArchives &) = delete;

    /// Called after every change of the list, but not when the whole project is emptied or read.
    void SetListener(const std::function<void()> &told) { listener = told; }
    /// Whether the list was changed since this was last called with false.
    bool IsChanged() const { return changed; }
    void SetChanged(bool value) { changed = value; }

    /// Removes the archives; the maximum stays.
    void Reset();

    /// Counts from the next core on.
    void SetMaxArchives(quint32 count);
    quint32 MaxArchives() const { return maxArchives; }

    int NrOfArchives() const { return archives.Count(); }
    /// Null for an index outside the list.
    MainAppCfgArchive *Archive(int index) { return archives.At(index); }
    const MainAppCfgArchive *Archive(int index) const { return archives.At(index); }
    int IndexOf(auto fits) const { return archives.IndexOf(fits); }
    int LastIndexOf(auto fits) const
    {
        int index = archives.Count() - 1;
        while (index >= 0 && !fits(*archives.At(index)))
            --index;
        return index;
    }
    int IndexOfArchive(const MainAppCfgArchive *archive) const
    {
        return IndexOf([&](const MainAppCfgArchive &item) { return &item == archive; });
    }
    /// The last archive of this kind and core, or -1.
    int IndexOfCore(const CoreId &core, MainAppCfgArchive::Kind kind) const;
    /// Null where the engineer has removed it. PlanAndCores::RecordToEdit() makes a new one.
    MainAppCfgArchive *RecordOf(const CoreId &core)
    {
        return Archive(IndexOfCore(core, MainAppCfgArchive::Kind::Record));
    }
    /// What is known of this inserted core: its record, else its last snapshot, or null.
    const MainAppCfgArchive *OfCore(const CoreId &core) const { return Archive(IndexOfCore(core)); }
    int IndexOfCore(const CoreId &core) const;
    /// That of the core inserted last; null when there is none.
    const MainAppCfgArchive *LastRecord() const;

    /// The record that debugging works with, which stays in the list as long. Null while that is the plan.
    MainAppCfgArchive *DebuggedRecord() { return debugged; }
    const MainAppCfgArchive *DebuggedRecord() const { return debugged; }
    /// Takes a record of the list.
    void SetDebuggedRecord(MainAppCfgArchive *record) { debugged = record; }
    /// The core of this project that the FPGA has reported last. The file keeps it, since the next one may be
    /// planned without the board.
    void SetCoreInFpga(const CoreId &core) { coreInFpga = core; }
    const CoreId &CoreInFpga() const { return coreInFpga; }

    /// A record is that of the core inserted last. An announced core, which may never come, counts as the
    /// oldest one.
    MainAppCfgArchive &AddArchive(const ProjectSections &state, MainAppCfgArchive::Kind kind,
                                  const QString &name = {});
    /// It counts as that of the core inserted last now.
    void MoveToEnd(const MainAppCfgArchive &record);
    void Rename(MainAppCfgArchive &archive, const QString &name);
    /// An index outside the list removes nothing, nor does that of the debugged core's record.
    void RemoveArchive(int index);
    /// Of former cores. Never one with a name, nor the records of the debugged core, of that in the FPGA and
    /// of the one inserted last. The log tells what goes.
    void RemoveOldest();
    /// To what the removed ones have referred since this was last called.
    QStringList TakeCapturesOfRemoved() { return std::exchange(capturesOfRemoved, {}); }

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    /// Returns whether the file marks the records, as older ones don't. In those, the last archive of an
    /// inserted core is its record, unless it has a name: then it was made by hand.
    bool DocToCfg(const XmlElement &element, const QString &projectFolder);

private:
    void TellListener();

    OwnedList<MainAppCfgArchive> archives;
    MainAppCfgArchive *debugged = nullptr; // one of these
    quint32 maxArchives = 20;
    CoreId coreInFpga;
    bool changed = false;
    QStringList capturesOfRemoved;
    std::function<void()> listener;
};
