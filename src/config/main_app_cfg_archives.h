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

/// The snapshots of a project, the oldest first. Beyond the maximum the oldest ones go.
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

    void AddArchive(const ProjectSections &state, bool implemented);
    /// This debug core, the last that was inserted of its kind, has been taken out of the design again.
    void MarkTakenOut(const CfgDBCoreInsertion &core);
    /// Keeps the state that gives way to an archive. No other goes for it than the former one of the same
    /// core.
    void AddReplaced(const ProjectSections &state, const MainAppCfgArchive &restored);
    void Rename(MainAppCfgArchive &archive, const QString &name);
    /// An index outside the list removes nothing.
    void RemoveArchive(int index);

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    void DocToCfg(const XmlElement &element, const QString &projectFolder);

private:
    void RemoveOldest();
    void TellListener();

    OwnedList<MainAppCfgArchive> archives;
    quint32 maxArchives = 1;
    bool changed = false;
    NotCopied<std::function<void()>> listener;
};
