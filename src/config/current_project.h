#pragma once

#include "config/main_app_cfg_db.h"

#include <QObject>

/// The project that is open in this process, and its file. Lives in the GUI thread.
///
/// The MainAppCfgDB and its plan stay where they are, but what is listed in the plan, such as capture units,
/// data groups and conditions, and all that debugging works with, lasts only until it is replaced. Whoever
/// keeps pointers to that drops them at AboutToBeReplaced, and looks it up again at Replaced. No event is
/// delivered in between, so the listeners may come in any order; what delivers events, such as closing waves,
/// belongs behind the lookup in Replaced.
class CurrentProject : public QObject
{
    Q_OBJECT

public:
    /// By what the project is replaced: another project, or none; an archive of its own that the user has
    /// restored; for the insertion pages alone, such an archive whose core was never inserted; or, for
    /// debugging alone, another debug core of the project.
    enum class Replacement { Project, Archive, Plan, Core };

    /// No project is open.
    CurrentProject();

    MainAppCfgDB *Cfg() { return &cfg; }
    /// Empty while no project is open.
    const QString &FilePath() const { return filePath; }

    // Results are 0 or a MainAppCfgDB::FileError. After a failure the project is as before, and nobody hears
    // of the attempt. Paths are absolute.
    int Open(const QString &path, bool quiet);
    /// Writes a new project, and opens it.
    int Create(const QString &path, MainAppCfgDB::FlowTypes flow, MainAppCfgDB::TargetPlatforms platform,
               MainAppCfgDB::ForeignFile foreignFile = MainAppCfgDB::KeepForeignFile);
    /// From now on this is the project's file. Nothing is replaced.
    int Save(const QString &path, MainAppCfgDB::ForeignFile foreignFile = MainAppCfgDB::KeepForeignFile);
    void Close();
    /// The archive stays in the list. False when it isn't there any more.
    bool RestoreArchive(const MainAppCfgArchive *archive);
    /// Debugs with the core with which that goes on now, see PlanAndCores. False when that is the present
    /// one.
    bool FollowCoreToDebug();

signals:
    /// Another file is the project's now, or none. Comes before Replaced.
    void FileChanged();
    void AboutToBeReplaced(Replacement by);
    void Replaced(Replacement by);
    /// One has come, gone or got another name.
    void ArchivesChanged();

private:
    void NamePathsFromFolder();
    void UseFile(const QString &path);

    MainAppCfgDB cfg;
    QString filePath;
};
