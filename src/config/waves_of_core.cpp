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

void RemoveFormerCaptures(PlanAndCores &states, const StoredCapture &latest)
{
    QSet<QString> cores, needed = {latest.file};
    for (ProjectSections *const state : AllStates(states))
        cores += Captor(state->coreInsertion.Id(), {}, {}).core;
    for (const CfgDBWaveViewer *const waves : AllWaves(states))
        needed += waves->SdfFile();
    QList<StoredCapture> captures = CapturesOf(OpenProjectFile());
    captures.removeIf([&](const StoredCapture &capture) {
        // What lies on an appliance may be gone tomorrow.
        const bool isAsSafe = latest.file.endsWith(".sdf") || capture.file.endsWith(".rsdf");
        return !isAsSafe || needed.contains(capture.file) || IsHeld(capture.file);
    });
    const QByteArray saved = SavedProjects(); // after that: a window saves its project before it lets go
    for (const StoredCapture &capture : std::as_const(captures)) {
        const QString name = QFileInfo(capture.file).fileName();
        const auto isIn = [&](const QString &text) { return saved.contains(text.toUtf8()); };
        const bool isNamed = isIn(name.toHtmlEscaped()) ||
                             (capture.IsOfFormerVersion() && isIn(UsualName(name).toHtmlEscaped()));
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

CfgDBWaveViewer *WavesOf(ProjectSections &state, const Identity &dataGroup)
{
    const QList<CapturingGroup> groups = GroupsOf(state);
    const auto group = std::ranges::find(groups, dataGroup.Text(),
                                         [](const CapturingGroup &group) { return group.captor.dataGroup; });
    return group == groups.end() ? nullptr : group->waves;
}

void FindWaves(PlanAndCores &states)
{
    for (const StoredCapture &capture : CapturesOf(OpenProjectFile()))
        GiveOwnName(capture.file);
    const QList<StoredCapture> captures = CapturesOf(OpenProjectFile());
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
