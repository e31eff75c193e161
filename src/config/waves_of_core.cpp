#include "config/waves_of_core.h"

#include "foundation/settings/app_volatile_settings.h"

#include <QDir>

namespace
{
QString OpenProject()
{
    const AppVolatileSettings &status = *AppVolatileSettings::GetInstance();
    return status.Value(VolatileKeys::ProjectFolder) + '/' + status.Value(VolatileKeys::ProjectName) + ".vpf";
}

struct Group {
    QString identity;
    QString place;
    CfgDBWaveViewer *waves;
};

QList<Group> GroupsOf(ProjectSections &state)
{
    QList<Group> groups;
    for (int u = 0; u < state.designDebugging.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit *const unit = state.coreInsertion.CaptureUnits()->CaptureUnitByIndex(u);
        CfgDBAllDataGroupsSettings &settings =
            *state.designDebugging.CaptureUnitSettingsByIndex(u)->AllDataGroupsSettings();
        for (int g = 0; unit && g < unit->NrOfDataGroups(); ++g)
            groups.append({unit->DataGroupByIndex(g)->identity->Text(), CaptureBaseName(u, g),
                           settings.DataGroupSettingsByIndex(g)->WaveViewer()});
    }
    return groups;
}

bool RefersTo(const ProjectSections &state, const StoredCapture &capture)
{
    return std::ranges::any_of(state.designDebugging.WaveViewers(), [&](const CfgDBWaveViewer *waves) {
        return waves->Capture() == capture.notes.time;
    });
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

CfgDBWaveViewer *WavesOf(ProjectSections &state, const Identity &dataGroup)
{
    const QList<Group> groups = GroupsOf(state);
    const auto group = std::ranges::find(groups, dataGroup.Text(), &Group::identity);
    return group == groups.end() ? nullptr : group->waves;
}

void FindWaves(PlanAndCores &states)
{
    const CoreId id = states.Debugged().coreInsertion.Id();
    const QString core = CaptureNotes::TextOf(id);
    const MainAppCfgArchive *const record = states.Archives().Record(id);
    const QList<StoredCapture> captures = CapturesOf(OpenProject());
    for (const auto &[identity, place, waves] : GroupsOf(states.Debugged())) {
        const QString known = waves->SdfFile();
        const QString project = ProjectOfCapture(known);
        QList<StoredCapture> own = captures;
        if (!project.isEmpty() && std::ranges::find(captures, known, &StoredCapture::file) == captures.end())
            own += CapturesOf(project); // this is a copy of its file
        const bool isOfOtherCore = std::ranges::any_of(own, [&](const StoredCapture &capture) {
            return capture.file == known &&
                   std::ranges::any_of(AllStates(states), [&](const ProjectSections *state) {
                       return CaptureNotes::TextOf(state->coreInsertion.Id()) == capture.notes.core;
                   });
        });
        own.removeIf([&](const StoredCapture &capture) {
            if (capture.notes.core.isEmpty())
                return capture.file != known;
            // A core from the cache may have been inserted before, with other nets.
            const bool isOfFormer =
                project.isEmpty() && record &&
                capture.notes.time < CaptureNotes::TextOf(QDateTime(record->Date(), record->Time()));
            return isOfFormer || capture.notes.core != core ||
                   (capture.notes.dataGroup != identity && capture.notes.dataGroup != place);
        });
        const auto rank = [&](const StoredCapture &capture) {
            return std::tuple(capture.HasUsualName(), capture.notes.time == waves->Capture(),
                              capture.notes.time);
        };
        if (const auto found = std::ranges::max_element(own, {}, rank); found != own.end())
            waves->SetCapture(found->file, found->notes.time, found->isOutdated);
        else if (isOfOtherCore)
            waves->Reset();
    }
}

void BringBackWaves(PlanAndCores &states)
{
    for (const StoredCapture &capture : CapturesOf(OpenProject())) {
        if (capture.HasUsualName() || !RefersTo(states.Debugged(), capture))
            continue;
        GiveWay(capture.UsualName());
        RenameCapture(capture.file, capture.UsualName());
    }
    FindWaves(states);
}

void NoteOutdated(const CfgDBWaveViewer &waves)
{
    for (const StoredCapture &capture : CapturesOf(OpenProject())) {
        if (capture.file == waves.SdfFile())
            NoteOutdated(capture);
    }
}

void MakeRoomForWaves(int captureUnit, int dataGroup)
{
    // A reference to an appliance, or a database in the folder for captures or, without one, beside the file.
    const QFileInfo project(OpenProject());
    const QString folder = project.path(), name = '/' + project.completeBaseName();
    const QString file = name + '_' + CaptureBaseName(captureUnit, dataGroup);
    for (const QString &usual :
         {folder + file + ".rsdf", folder + name + file + ".sdf", folder + file + ".sdf"})
        GiveWay(usual);
}

void TakeWaves(const PlanAndCores &states, CfgDBWaveViewer &waves, const StoredCapture &capture)
{
    const CaptureNotes &notes = capture.notes;
    QList<StoredCapture> others = CapturesOf(OpenProject());
    others.removeIf([&](const StoredCapture &other) { return other.file == capture.file; });
    QList<StoredCapture> laidOut = others;
    laidOut.removeIf([&](const StoredCapture &other) {
        return other.notes.dataGroup != notes.dataGroup || !QFile::exists(other.Layout());
    });
    const auto rank = [&](const StoredCapture &other) {
        return std::tuple(other.notes.core == notes.core, other.notes.time);
    };
    if (const auto last = std::ranges::max_element(laidOut, {}, rank); last != laidOut.end())
        QFile::copy(last->Layout(), capture.Layout());

    const QString former = waves.Capture();
    waves.SetCapture(capture.file, notes.time, false);
    for (const StoredCapture &other : std::as_const(others)) {
        const bool isNeeded = std::ranges::any_of(
            AllStates(states), [&](const ProjectSections *state) { return RefersTo(*state, other); });
        const bool isHere = !capture.file.endsWith(".rsdf") || other.file.endsWith(".rsdf");
        if (other.notes.time == former && !isNeeded && isHere)
            RemoveCapture(other.file);
    }
}
