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

QSet<QString> CoresOf(PlanAndCores &states)
{
    QSet<QString> cores;
    for (const ProjectSections *const state : AllStates(states))
        cores += Captor(state->coreInsertion.Id(), {}, {}).core;
    return cores;
}

/// Gives all captures their own names in this project, as far as the disk can do so. They note these when all
/// have them: if the program is killed before that, the next one sees that the project was renamed.
QList<StoredCapture> NameCaptures(PlanAndCores &states)
{
    const QString project = OpenProjectFile();
    QList<StoredCapture> captures = CapturesOf(project);
    const bool maybeRenamed = std::ranges::all_of(captures, [](const StoredCapture &capture) {
        return !capture.name.isEmpty() && !capture.HasNotedName();
    });
    if (maybeRenamed) {
        const QSet<QString> cores = CoresOf(states);
        for (const StoredCapture &capture : CapturesOfFormerName(project)) {
            if (cores.contains(capture.captor.core)) // else it is another project's
                captures += capture;
        }
    }
    for (StoredCapture &capture : captures)
        capture.file = GiveOwnName(capture.file, project);
    for (const StoredCapture &capture : std::as_const(captures)) {
        if (capture.file.endsWith(".sdf") && !capture.IsOfFormerVersion() && !capture.HasNotedName())
            Note(capture);
    }
    return captures;
}

/// Former versions have called the last capture of a place by the usual name.
void TakeUpFormerCapture(CfgDBWaveViewer &waves, const QList<StoredCapture> &captures)
{
    const auto capture = std::ranges::find_if(captures, [&](const StoredCapture &other) {
        return UsualName(other.file) == waves.SdfFile() && other.IsOfFormerVersion() &&
               QFile::exists(other.file);
    });
    if (capture != captures.end())
        waves.SetCapture(capture->file, capture->time);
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

/// That of the capture which the data group has shown until now, else the last one of any core.
QString LastLayout(const CfgDBWaveViewer &waves, const StoredCapture &capture)
{
    QString layout = LayoutOf(waves.SdfFile()), time;
    if (QFile::exists(layout))
        return layout;
    for (const StoredCapture &other : CapturesOf(OpenProjectFile())) {
        const bool isOfGroup = other.IsOfFormerVersion() ? UsualName(other.file) == UsualName(capture.file)
                                                         : other.captor.dataGroup == capture.captor.dataGroup;
        if (isOfGroup && other.time > time && QFile::exists(LayoutOf(other.file))) {
            layout = LayoutOf(other.file);
            time = other.time;
        }
    }
    return layout;
}

QByteArray TextOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

/// The project as it was saved, copies, what was kept of unsaved changes, and what another project replaced.
QByteArray SavedProjects()
{
    const QDir folder(QFileInfo(OpenProjectFile()).path());
    QByteArray texts;
    for (const QString &name : folder.entryList({"*.vpf", "*.vpf.old*"}, QDir::Files))
        texts += TextOf(folder.filePath(name));
    return texts;
}

void RemoveFormerCaptures(PlanAndCores &states, const StoredCapture &latest)
{
    const QSet<QString> cores = CoresOf(states);
    QSet<QString> needed = {latest.file};
    for (const CfgDBWaveViewer *const waves : AllWaves(states))
        needed += waves->SdfFile();
    QList<StoredCapture> captures = CapturesOf(OpenProjectFile());
    captures.removeIf([&](const StoredCapture &capture) {
        // What lies on an appliance may be gone tomorrow.
        const bool isAsSafe = latest.file.endsWith(".sdf") || capture.file.endsWith(".rsdf");
        return !isAsSafe || needed.contains(capture.file) || IsHeld(capture.file);
    });
    const QByteArray saved = SavedProjects(); // after that: a window saves its project before it lets go
    const QByteArray project = TextOf(OpenProjectFile()); // maybe from before it was renamed
    for (const StoredCapture &capture : std::as_const(captures)) {
        const QString name = QFileInfo(capture.file).fileName();
        const auto isIn = [&](const QString &text) { return saved.contains(text.toUtf8()); };
        const bool isNamed = isIn(name.toHtmlEscaped()) ||
                             (capture.IsOfFormerVersion() && isIn(UsualName(name).toHtmlEscaped())) ||
                             project.contains(name.sliced(name.lastIndexOf("_cu")).toUtf8());
        const QString &core = capture.captor.core; // with the number of its engineering change
        const bool isKnown = cores.contains(core) || isIn(" Uuid=\"{" + core.section('_', 0, 0) + "}\"");
        if (!isNamed && (!isKnown || capture.captor == latest.captor))
            RemoveCapture(capture.file);
    }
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
    QSet<QString> unused;
    for (int i = 0; i < states.Archives().NrOfArchives(); ++i) {
        const MainAppCfgArchive &archive = *states.Archives().Archive(i);
        if (archive.IsRecord() && archive.DesignDebugging()->NrOfCaptureUnits() == 0)
            unused += Captor(archive.CoreInsertion()->Id(), {}, {}).core;
    }
    for (const StoredCapture &capture : CapturesOf(OpenProjectFile())) {
        if (unused.contains(capture.captor.core))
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

void FollowFiles(PlanAndCores &states, const QString &project)
{
    const QString former = QFileInfo(OpenProjectFile()).path();
    for (CfgDBWaveViewer *const waves : AllWaves(states)) {
        const QString file = waves->SdfFile();
        if (!file.startsWith(former + '/') || QFile::exists(file))
            continue;
        const QString inFolder = file.sliced(former.size());
        const bool hasOwnName = UsualName(file) != file; // the usual one may lead to another capture there
        const QString places[] = {QFileInfo(project).path() + inFolder,
                                  QDir::currentPath() + inFolder, // wherever the folder is on the same disk
                                  CaptureFolder(project) + '/' + QFileInfo(file).fileName(),
                                  hasOwnName ? NameInProject(file, project) : QString()};
        const auto place =
            std::ranges::find_if(places, [](const QString &found) { return QFile::exists(found); });
        if (place != std::end(places))
            waves->SetCapture(*place, waves->CaptureTime());
    }
}

void FindWaves(PlanAndCores &states)
{
    const QList<StoredCapture> captures = NameCaptures(states);
    FollowFiles(states, OpenProjectFile());
    for (CfgDBWaveViewer *const waves : AllWaves(states))
        TakeUpFormerCapture(*waves, captures);
    QList<CapturingGroup> groups = GroupsOf(states.Plan());
    for (int i = 0; i < states.Archives().NrOfArchives(); ++i) {
        MainAppCfgArchive &archive = *states.Archives().Archive(i);
        // A snapshot stays as it is, and so does the record of a core that has other nets now.
        if (&archive == states.Archives().RecordOf(archive.CoreInsertion()->Id()))
            groups += GroupsOf(archive.Sections());
    }
    for (const CapturingGroup &group : std::as_const(groups))
        FindWavesOf(group, captures);
}

void FindMissingWaves(PlanAndCores &states)
{
    const QList<StoredCapture> captures = CapturesOf(OpenProjectFile());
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
    for (const StoredCapture &capture : CapturesOf(project))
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
    if (waves) {
        if (const QString layout = LastLayout(*waves, capture);
            file.endsWith(".sdf") && QFile::exists(layout))
            QFile::copy(layout, LayoutOf(file));
        waves->SetCapture(file, capture.time);
        waves->SetOpenSdfFile(true);
    }
    LinkUsualNames(OpenProjectFile(), file);
    RemoveFormerCaptures(states, capture);
}

void MissWaves(PlanAndCores &states, const CfgDBWaveViewer *waves, const QString &place)
{
    UnlinkUsualNames(OpenProjectFile(), place);
    for (StoredCapture &capture : CapturesOf(OpenProjectFile())) {
        if (!waves || capture.file != waves->SdfFile()) // it may be that of a copy's original
            continue;
        capture.lastFailure = NextCaptureTime(states);
        Note(capture);
    }
}
