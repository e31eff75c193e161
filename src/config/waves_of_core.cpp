#include "config/waves_of_core.h"

#include "foundation/settings/app_volatile_settings.h"

#include <QDir>

namespace
{
/// A data group of a state, and what its captures say of themselves.
struct CapturingGroup {
    Captor captor;
    CfgDBWaveViewer *waves;
};

QList<CapturingGroup> GroupsOf(ProjectSections &state)
{
    QList<CapturingGroup> groups;
    for (int u = 0; u < state.designDebugging.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit *const unit = state.coreInsertion.CaptureUnits()->CaptureUnitByIndex(u);
        CfgDBAllDataGroupsSettings &settings =
            *state.designDebugging.CaptureUnitSettingsByIndex(u)->AllDataGroupsSettings();
        for (int g = 0; unit && g < unit->NrOfDataGroups(); ++g)
            groups.append(
                {Captor(state.coreInsertion.Id(), unit->identity, unit->DataGroupByIndex(g)->identity),
                 settings.DataGroupSettingsByIndex(g)->WaveViewer()});
    }
    return groups;
}

void FindWavesOf(const CapturingGroup &group, const QList<StoredCapture> &captures)
{
    CfgDBWaveViewer &waves = *group.waves;
    for (const StoredCapture &capture : captures) {
        if (capture.captor == group.captor && capture.time > waves.Since())
            waves.SetCapture(capture.file, capture.time);
    }
    if (waves.IsCapture() && StoredCapture(waves.SdfFile()).lastFailure > waves.Since())
        waves.SetOutdated(true);
}

/// A snapshot stays as it is, and so does the record of a core that has other nets now.
bool IsArchived(const ProjectSections &state, PlanAndCores &states)
{
    const MainAppCfgArchive *const record = states.Archives().RecordOf(state.coreInsertion.Id());
    return &state != &states.Plan() && !(record && &state == &record->Sections());
}

/// That of the capture which the data group has shown until now, else the last one of any core.
QString LastLayout(const CfgDBWaveViewer &waves, const StoredCapture &capture,
                   const QList<StoredCapture> &captures)
{
    QString layout = LayoutOf(waves.SdfFile());
    if (QFile::exists(layout))
        return layout;
    for (const StoredCapture &other : captures) {
        const bool isOfGroup = other.IsOfFormerVersion() ? UsualName(other.file) == UsualName(capture.file)
                                                         : other.captor.dataGroup == capture.captor.dataGroup;
        if (isOfGroup && QFile::exists(LayoutOf(other.file)))
            layout = LayoutOf(other.file);
    }
    return layout;
}

/// The project as it was saved, copies, what was kept of unsaved changes, and what another project replaced.
QByteArray SavedProjects()
{
    const QDir folder(QFileInfo(OpenProjectFile()).path());
    QByteArray texts;
    for (const QString &name : folder.entryList({"*.vpf", "*.vpf.old*"}, QDir::Files)) {
        if (QFile file(folder.filePath(name)); file.open(QIODevice::ReadOnly))
            texts += file.readAll();
    }
    return texts;
}

/// But for what somebody still refers to.
void Remove(QStringList captures)
{
    captures.removeIf(
        [](const QString &file) { return !IsOwn(StoredCapture(file), OpenProjectFile()) || IsHeld(file); });
    const QByteArray saved = SavedProjects(); // after that: a window saves its project before it lets go
    for (const QString &file : std::as_const(captures)) {
        if (!saved.contains(QFileInfo(file).fileName().toHtmlEscaped().toUtf8()))
            RemoveCapture(file);
    }
}

void NoteArchived(const QString &file, const QString &archived)
{
    StoredCapture capture(file);
    if (IsOwn(capture, OpenProjectFile()) && std::exchange(capture.archived, archived) != archived)
        Note(capture);
}
} // namespace

QList<ProjectSections *> AllStates(PlanAndCores &states)
{
    QList<ProjectSections *> all = {&states.Plan()};
    for (int i = 0; i < states.Archives().NrOfArchives(); ++i)
        all += &states.Archives().Archive(i)->Sections();
    return all;
}

QList<CfgDBWaveViewer *> AllWaves(PlanAndCores &states)
{
    QList<CfgDBWaveViewer *> all;
    for (ProjectSections *const state : AllStates(states))
        all += state->designDebugging.WaveViewers();
    return all;
}

QStringList CapturesOfStates(PlanAndCores &states)
{
    QStringList files;
    for (const CfgDBWaveViewer *const waves : AllWaves(states)) {
        if (waves->IsCapture())
            files += waves->SdfFile();
    }
    // Who captures with a new core and doesn't save the project leaves a record without data groups'
    // settings, which can't refer to anything yet.
    for (const StoredCapture &capture : CapturesOf(states, OpenProjectFile())) {
        const auto isOfUnusedCore = [&](const MainAppCfgArchive &archive) {
            return archive.IsRecord() && archive.DesignDebugging()->NrOfCaptureUnits() == 0 &&
                   Captor(archive.CoreInsertion()->Id(), {}, {}).core == capture.captor.core;
        };
        if (states.Archives().IndexOf(isOfUnusedCore) >= 0)
            files += capture.file;
    }
    return files;
}

CfgDBWaveViewer *WavesOf(ProjectSections &state, const Identity &dataGroup)
{
    const QList<CapturingGroup> groups = GroupsOf(state);
    const auto group = std::ranges::find(groups, dataGroup.Text(),
                                         [](const CapturingGroup &group) { return group.captor.dataGroup; });
    return group == groups.end() ? nullptr : group->waves;
}

QList<StoredCapture> CapturesOf(PlanAndCores &states, const QString &project)
{
    const QString beside = QFileInfo(project).path(); // that has the references
    QSet<QString> folders = {CaptureFolder(project), beside}, shown;
    for (const CfgDBWaveViewer *const waves : AllWaves(states)) {
        if (waves->IsCapture()) {
            folders += QFileInfo(waves->SdfFile()).path();
            shown += waves->SdfFile();
        }
    }
    QList<StoredCapture> captures = CapturesIn(folders, project);
    captures.removeIf([&](const StoredCapture &capture) { // what people have put there
        return capture.file.endsWith(".sdf") && QFileInfo(capture.file).path() == beside &&
               CaptureFolder(project) != beside && !shown.contains(capture.file);
    });
    return captures;
}

void FollowFiles(PlanAndCores &states, const QString &project)
{
    const QString former = QFileInfo(OpenProjectFile()).path();
    const QDir present(QFileInfo(project).path());
    for (CfgDBWaveViewer *const waves : AllWaves(states)) {
        const QString file = waves->SdfFile(), name = QFileInfo(file).fileName();
        if (!file.startsWith(former + '/') || QFile::exists(file))
            continue;
        const QString inFolder = file.sliced(former.size());
        QStringList places = {present.path() + inFolder,
                              QDir::currentPath() + inFolder, // wherever the folder is on the same disk
                              CaptureFolder(project) + '/' + name};
        if (UsualName(name) != name) { // no other file has it
            for (const QString &folder : present.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
                places += present.filePath(folder) + '/' + name;
        }
        const auto place =
            std::ranges::find_if(places, [](const QString &found) { return QFile::exists(found); });
        if (place != places.end())
            waves->SetCapture(*place, waves->CaptureTime());
    }
}

void FindWaves(PlanAndCores &states)
{
    FollowFiles(states, OpenProjectFile());
    QList<StoredCapture> captures = CapturesOf(states, OpenProjectFile());
    for (StoredCapture &capture : captures) {
        if (UsualName(capture.file) == capture.file)
            capture.file = GiveOwnName(capture, OpenProjectFile());
        for (CfgDBWaveViewer *const waves : AllWaves(states)) {
            if (capture.IsOfFormerVersion() && waves->SdfFile() == UsualName(capture.file))
                waves->SetCapture(capture.file, capture.time);
        }
    }
    for (ProjectSections *const state : AllStates(states)) {
        if (IsArchived(*state, states))
            continue;
        for (const CapturingGroup &group : GroupsOf(*state))
            FindWavesOf(group, captures);
    }
}

void FindMissingWaves(PlanAndCores &states)
{
    const QList<StoredCapture> captures = CapturesOf(states, OpenProjectFile());
    for (const CapturingGroup &group : GroupsOf(states.Debugged())) {
        if (group.waves->SdfFile().isEmpty())
            FindWavesOf(group, captures);
    }
}

void StayWithWaves(PlanAndCores &states)
{
    const QString last = LastCaptureTime(states, OpenProjectFile());
    for (CfgDBWaveViewer *const waves : states.Debugged().designDebugging.WaveViewers())
        waves->SetSince(last);
}

QString LastCaptureTime(PlanAndCores &states, const QString &project)
{
    QString time;
    for (const StoredCapture &capture : CapturesOf(states, project))
        time = std::max({time, capture.time, capture.lastFailure});
    for (const CfgDBWaveViewer *const waves : AllWaves(states))
        time = std::max(time, waves->Since());
    return time;
}

QString NextCaptureTime(PlanAndCores &states)
{
    const quint64 last = LastCaptureTime(states, OpenProjectFile()).toULongLong();
    return QString::number(std::max(CaptureTime(QDateTime::currentDateTime()).toULongLong(), last + 1));
}

void TakeWaves(PlanAndCores &states, CfgDBWaveViewer *waves, const QString &file)
{
    const StoredCapture capture(file);
    const QList<StoredCapture> captures = CapturesOf(states, OpenProjectFile());
    if (waves) {
        if (const QString layout = LastLayout(*waves, capture, captures);
            file.endsWith(".sdf") && QFile::exists(layout))
            QFile::copy(layout, LayoutOf(file));
        waves->SetCapture(file, capture.time);
        waves->SetOpenSdfFile(true);
    }
    LinkUsualNames(OpenProjectFile(), file);
    QStringList replaced;
    for (const StoredCapture &other : captures) {
        // What lies on an appliance may be gone tomorrow.
        const bool isAsSafe = file.endsWith(".sdf") || other.file.endsWith(".rsdf");
        if (other.captor == capture.captor && other.file != file && isAsSafe && other.archived.isEmpty())
            replaced += other.file;
    }
    Remove(replaced);
}

void MissWaves(PlanAndCores &states, const CfgDBWaveViewer *waves, const QString &place)
{
    UnlinkUsualNames(OpenProjectFile(), place);
    for (StoredCapture &capture : CapturesOf(states, OpenProjectFile())) {
        if (!waves || capture.file != waves->SdfFile()) // it may be that of a copy's original
            continue;
        capture.lastFailure = NextCaptureTime(states);
        Note(capture);
    }
}

void ArchivesAreSaved(PlanAndCores &states)
{
    const QStringList removed = states.Archives().TakeCapturesOfRemoved();
    for (const QString &file : removed)
        NoteArchived(file, "");
    for (ProjectSections *const state : AllStates(states)) {
        for (const CfgDBWaveViewer *const waves : state->designDebugging.WaveViewers()) {
            if (waves->IsCapture() && IsArchived(*state, states))
                NoteArchived(waves->SdfFile(), "1");
        }
    }
    Remove(removed);
}
