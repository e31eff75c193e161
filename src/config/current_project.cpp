#include "config/current_project.h"

#include "config/storage/project_paths.h"
#include "config/waves_of_core.h"
#include "foundation/settings/app_volatile_settings.h"

#include <QDir>

CurrentProject::CurrentProject()
{
    cfg.Archives()->SetListener([this] { emit ArchivesChanged(); });
    cfg.AddDefaults();
    UseFile({});
}

int CurrentProject::Open(const QString &path, bool quiet)
{
    const int result = cfg.Read(path, quiet, false, [this] { emit AboutToBeReplaced(Replacement::Project); });
    if (result != 0)
        return result;
    UseFile(path);
    FindWaves(cfg.States());
    emit Replaced(Replacement::Project);
    return 0;
}

int CurrentProject::Create(const QString &path, MainAppCfgDB::FlowTypes flow,
                           MainAppCfgDB::TargetPlatforms platform, MainAppCfgDB::ForeignFile foreignFile)
{
    MainAppCfgDB fresh;
    fresh.SetVendorName("AMD");
    fresh.SetFlowType(flow);
    fresh.SetTargetPlatform(platform);
    fresh.AddDefaults();
    const int result = fresh.Write(path, foreignFile);
    return result != 0 ? result : Open(path, false);
}

int CurrentProject::Save(const QString &path, MainAppCfgDB::ForeignFile foreignFile)
{
    if (!filePath.isEmpty() && QFileInfo(path).path() != QFileInfo(filePath).path())
        NamePathsFromFolder();
    const int result = cfg.Write(path, foreignFile);
    if (result != 0)
        return result;
    UseFile(path);
    ArchivesAreSaved(cfg.States());
    return 0;
}

void CurrentProject::Close()
{
    emit AboutToBeReplaced(Replacement::Project);
    cfg.Reset();
    cfg.AddDefaults();
    UseFile({});
    emit Replaced(Replacement::Project);
}

bool CurrentProject::RestoreArchive(const MainAppCfgArchive *archive)
{
    if (cfg.Archives()->IndexOfArchive(archive) < 0)
        return false;
    const bool isIdea = cfg.States().Core() && !archive->Implemented();
    const Replacement by = isIdea ? Replacement::Plan : Replacement::Archive;
    emit AboutToBeReplaced(by);
    cfg.RestoreArchive(archive);
    if (!isIdea)
        StayWithWaves(cfg.States());
    emit Replaced(by);
    return true;
}

bool CurrentProject::FollowCoreToDebug()
{
    if (!cfg.States().HasCoreToFollow())
        return false;
    emit AboutToBeReplaced(Replacement::Core);
    cfg.FollowCoreToDebug();
    FindMissingWaves(cfg.States());
    emit Replaced(Replacement::Core);
    return true;
}

/// What lies in the project's folder goes along when that becomes another one.
void CurrentProject::NamePathsFromFolder()
{
    const QString folder = QFileInfo(filePath).path();
    for (ProjectSections *const state : AllStates(cfg.States())) {
        CfgDBRunInsertion &run = *state->coreInsertion.RunInsertion();
        run.SetOutputFolder(MakeRelative(run.OutputFolder(), folder));
        CfgDBEcoFlow &eco = *state->coreInsertion.EcoFlow();
        eco.setBitstreamFileName(MakeRelative(eco.getBitstreamFileName(), folder));
    }
}

/// The folder of the last file stays when no project is open.
void CurrentProject::UseFile(const QString &path)
{
    const bool changed = path != filePath;
    filePath = path;
    AppVolatileSettings &status = *AppVolatileSettings::GetInstance();
    const QFileInfo file(path);
    status.SetValue(VolatileKeys::ProjectName, file.completeBaseName());
    status.SetValue(VolatileKeys::ProjectFilePath, path);
    if (!path.isEmpty()) {
        status.SetValue(VolatileKeys::ProjectFolder, file.path());
        QDir::setCurrent(file.path());
    }
    if (changed)
        emit FileChanged();
}
