#include "config/waves_of_core.h"

#include "config/former_captures.h"
#include "foundation/settings/app_volatile_settings.h"

#include <QDir>

namespace
{
/// Captures of before don't tell whose they are. The states do, which name their files.
StoredCapture WithCaptor(StoredCapture capture, PlanAndCores &states)
{
    const bool exists = !capture.time.isEmpty();
    if (!exists || !capture.captor.dataGroup.isEmpty())
        return capture;
    const QString core = capture.captor.core;
    for (ProjectSections *const state : AllStates(states)) {
        for (const CapturingGroup &group : GroupsOf(*state)) {
            const bool isNamed = group.waves->SdfFile() == capture.file;
            if (core.isEmpty() ? !isNamed : core != group.captor.core || capture.Place() != group.place)
                continue;
            if (capture.captor.dataGroup.isEmpty())
                capture.captor = group.captor;
            if (isNamed && capture.captor == group.captor)
                group.waves->SetCapture(capture.file, capture.time);
        }
    }
    return capture;
}

QList<StoredCapture> Captures(PlanAndCores &states)
{
    QList<StoredCapture> captures = CapturesOf(OpenProjectFile());
    for (StoredCapture &capture : captures)
        capture = WithCaptor(capture, states);
    return captures;
}

std::optional<StoredCapture> LastOf(const CapturingGroup &group, const QString &since,
                                    const QList<StoredCapture> &captures)
{
    std::optional<StoredCapture> last;
    for (const StoredCapture &capture : captures) {
        const bool isOwn = capture.captor == group.captor &&
                           (capture.time == group.waves->Capture() || capture.time > since);
        if (isOwn && !(last && last->time > capture.time))
            last = capture;
    }
    return last;
}

void Show(CfgDBWaveViewer &waves, const StoredCapture &capture)
{
    waves.SetCapture(capture.file, capture.time);
    if (!capture.lastFailure.isEmpty() && capture.lastFailure >= waves.Since())
        waves.SetOutdated(true);
}

/// The project doesn't have the capture, or not now. A copy of a project's file refers to those of the
/// original. Once they are gone, it shows what lies in their place as any file that was opened.
void LookInOriginal(CfgDBWaveViewer &waves)
{
    const QString file = waves.SdfFile(), original = ProjectOfCapture(file);
    const bool isCopy =
        QFileInfo(original).completeBaseName() != QFileInfo(OpenProjectFile()).completeBaseName();
    for (const StoredCapture &capture : isCopy ? CapturesOf(original) : QList<StoredCapture>()) {
        if (capture.time == waves.Capture())
            return Show(waves, capture);
    }
    if (!isCopy || !QFile::exists(file))
        return waves.SetCapture({}, waves.Capture());
    waves.Reset();
    waves.SetSdfFile(file, file.endsWith(".rsdf"));
}

/// That of the capture which the group has shown until now, else the last one of any core.
void TakeLayout(const CfgDBWaveViewer &waves, QList<StoredCapture> earlier, const StoredCapture &capture)
{
    earlier += StoredCapture(waves.SdfFile()); // which may be that of a copy's original
    const StoredCapture *last = nullptr;
    for (const StoredCapture &other : std::as_const(earlier)) {
        const auto rank = [&](const StoredCapture &of) {
            return std::pair(of.time == waves.Capture(), of.time);
        };
        if (other.captor.dataGroup == capture.captor.dataGroup && QFile::exists(other.Layout()) &&
            (!last || rank(*last) < rank(other)))
            last = &other;
    }
    if (last && !capture.IsReference())
        QFile::copy(last->Layout(), capture.Layout());
}
} // namespace

template <class Sections>
static QList<Sections *> SectionsOf(auto &states)
{
    QList<Sections *> all = {&states.Debugged(), &states.Plan()};
    for (int i = states.Archives().NrOfArchives() - 1; i >= 0; --i)
        all += &states.Archives().Archive(i)->Sections();
    return all;
}

QList<ProjectSections *> AllStates(PlanAndCores &states) { return SectionsOf<ProjectSections>(states); }
QList<const ProjectSections *> AllStates(const PlanAndCores &states)
{
    return SectionsOf<const ProjectSections>(states);
}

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
                 CaptureBaseName(u, g), settings.DataGroupSettingsByIndex(g)->WaveViewer()});
    }
    return groups;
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
    // A core from the cache may have been inserted before, with other nets.
    const MainAppCfgArchive *const record = states.Archives().Record(states.Debugged().coreInsertion.Id());
    const QString inserted = record ? CaptureTime(QDateTime(record->Date(), record->Time())) : QString();
    const QList<StoredCapture> captures = Captures(states);
    for (const CapturingGroup &group : GroupsOf(states.Debugged())) {
        CfgDBWaveViewer &waves = *group.waves;
        const QString since = waves.Since().isEmpty() ? inserted : waves.Since();
        if (const std::optional<StoredCapture> last = LastOf(group, since, captures))
            Show(waves, *last);
        else if (!waves.Capture().isEmpty())
            LookInOriginal(waves);
    }
}

void StayWithWaves(PlanAndCores &states)
{
    const QString now = TimeAfterCaptures(OpenProjectFile());
    for (CfgDBWaveViewer *const waves : states.Debugged().designDebugging.WaveViewers())
        waves->StayWithCapture(now);
}

void BringBackWaves(PlanAndCores &states)
{
    StayWithWaves(states);
    const QList<StoredCapture> captures = Captures(states);
    for (const CapturingGroup &group : GroupsOf(states.Debugged())) {
        const std::optional<StoredCapture> shown = LastOf(group, group.waves->Since(), captures);
        if (!shown || shown->HasUsualName())
            continue;
        GiveWay(WithCaptor(StoredCapture(shown->UsualName()), states));
        RenameCapture(shown->file, shown->UsualName());
    }
    FindWaves(states);
}

void NoteOutdated(const CfgDBWaveViewer &waves)
{
    const QString now = TimeAfterCaptures(OpenProjectFile());
    for (StoredCapture capture : CapturesOf(OpenProjectFile())) {
        capture.lastFailure = now;
        if (capture.time == waves.Capture())
            Note(capture);
    }
}

void MakeRoomForWaves(PlanAndCores &states, int captureUnit, int dataGroup)
{
    // A reference to an appliance, or a database in the folder for captures or, without one, beside the file.
    const QFileInfo project(OpenProjectFile());
    const QString folder = project.path(), name = '/' + project.completeBaseName();
    const QString file = name + '_' + CaptureBaseName(captureUnit, dataGroup);
    for (const QString &usual :
         {folder + file + ".rsdf", folder + name + file + ".sdf", folder + file + ".sdf"})
        GiveWay(WithCaptor(StoredCapture(usual), states));
}

void TakeWaves(PlanAndCores &states, CfgDBWaveViewer &waves, const QString &file)
{
    const StoredCapture capture(file);
    QList<StoredCapture> earlier = Captures(states);
    earlier.removeIf([&](const StoredCapture &other) { return other.file == file; });
    TakeLayout(waves, earlier, capture);
    waves.SetCapture(file, capture.time);
    RemoveFormerCaptures(states, capture, earlier);
}
