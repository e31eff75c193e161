#pragma once

#include "config/project_sections.h"

#include <QDateTime>

/// A snapshot of a project, to go back to.
class MainAppCfgArchive
{
public:
    /// Dated now.
    explicit MainAppCfgArchive(const ProjectSections &state) : sections(state) {}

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

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element);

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
    /// Removes the archives; the maximum stays.
    void Reset() { archives.Clear(); }

    /// Counts from the next archive on.
    void SetMaxArchives(quint32 count) { maxArchives = count; }
    quint32 MaxArchives() const { return maxArchives; }

    int NrOfArchives() const { return archives.Count(); }
    /// Null for an index outside the list.
    MainAppCfgArchive *Archive(int index) const { return archives.At(index); }
    int IndexOf(auto fits) const { return archives.IndexOf(fits); }

    void AddArchive(const ProjectSections &state, bool implemented);
    /// An index outside the list removes nothing.
    void RemoveArchive(int index);

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element);

private:
    void RemoveOldest();

    OwnedList<MainAppCfgArchive> archives;
    quint32 maxArchives = 1;
};
