#include "config/waves_of_core.h"

#include "foundation/files/replace_file.h"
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

/// A file of a former version names its captures by their usual names. A link there leads to a later one,
/// maybe of another core, which stays only where there is no own one.
void TakeUpFormerCapture(CfgDBWaveViewer &waves)
{
    const QFileInfo file(waves.SdfFile()), project(OpenProjectFile());
    static const QRegularExpression place(R"(_cu\d+_dg\d+\.r?sdf$)");
    if (waves.IsCapture() || UsualName(file.fileName()).remove(place) != project.completeBaseName())
        return;
    if (file.isSymLink())
        waves.SetCapture(file.symLinkTarget(), "0");
    else
        waves.SetCapture(file.filePath(), StoredCapture(file.filePath()).time);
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

/// Links go. The captures of a former version get names of their own.
void FreeUsualNames(PlanAndCores &states, const QString &capture)
{
    const QString project = OpenProjectFile();
    const QString name = '/' + QFileInfo(UsualName(capture)).completeBaseName();
    for (const QString &usual :
         {CaptureFolder(project) + name + ".sdf", QFileInfo(project).path() + name + ".rsdf"}) {
        const bool isFormer = QFileInfo(usual).isFile() && !QFileInfo(usual).isSymLink();
        quint64 time = StoredCapture(usual).time.toULongLong();
        const auto ownName = [&time](QString file) {
            return file.insert(file.lastIndexOf('.'), '_' + QString::number(time));
        };
        while (QFile::exists(ownName(usual)))
            ++time;
        for (const QString &file : FilesOfCapture(usual)) {
            if (QFileInfo(file).isSymLink())
                QFile::remove(file);
            else if (QFileInfo(file).isFile() && (!isFormer || !QFile::rename(file, ownName(file))))
                SetFileAside(file);
        }
        for (ProjectSections *const state : isFormer ? AllStates(states) : QList<ProjectSections *>()) {
            for (const CapturingGroup &group : GroupsOf(*state)) {
                if (group.waves->SdfFile() != usual)
                    continue;
                group.waves->RenameSdfFile(ownName(usual));
                NoteCaptor(ownName(usual), group.captor);
            }
        }
    }
}

/// That of the capture which the data group has shown until now, else the last one of any core.
QString LastLayout(const CfgDBWaveViewer &waves, const StoredCapture &capture)
{
    QString layout = LayoutOf(waves.SdfFile()), time;
    if (QFile::exists(layout))
        return layout;
    for (const StoredCapture &other : CapturesOf(OpenProjectFile())) {
        if (other.captor.dataGroup == capture.captor.dataGroup && other.time > time &&
            QFile::exists(LayoutOf(other.file))) {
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

/// Also those of cores that the project has no more.
void RemoveFormerCaptures(PlanAndCores &states, const StoredCapture &latest)
{
    QSet<QString> cores, needed = {latest.file};
    for (ProjectSections *const state : AllStates(states))
        cores += Captor(state->coreInsertion.Id(), {}, {}).core;
    for (const CfgDBWaveViewer *const waves : AllWaves(states))
        needed += waves->SdfFile();
    const QByteArray saved = SavedProjects();
    for (const StoredCapture &capture : CapturesOf(OpenProjectFile())) {
        const bool isReplaced = capture.captor == latest.captor || !cores.contains(capture.captor.core);
        // What lies on an appliance may be gone tomorrow.
        const bool isAsSafe = latest.file.endsWith(".sdf") || capture.file.endsWith(".rsdf");
        const QString name = QFileInfo(capture.file).fileName();
        if (!isReplaced || !isAsSafe || needed.contains(capture.file) ||
            saved.contains(name.toHtmlEscaped().toUtf8()) || HeldCapture::Exists(capture.file))
            continue;
        for (const QString &file : FilesOfCapture(capture.file))
            QFile::remove(file);
    }
}
} // namespace

QList<ProjectSections *> AllStates(PlanAndCores &states)
{
    QList<ProjectSections *> all = {&states.Debugged(), &states.Plan()};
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

void HoldCaptures(PlanAndCores &states)
{
    static std::map<QString, HeldCapture> held;
    QSet<QString> used;
    for (const CfgDBWaveViewer *const waves : AllWaves(states)) {
        if (waves->IsCapture())
            used += waves->SdfFile();
    }
    std::erase_if(held, [&](const auto &capture) { return !used.contains(capture.first); });
    for (const QString &capture : std::as_const(used))
        held.try_emplace(capture, capture);
}

void FindWaves(PlanAndCores &states)
{
    for (CfgDBWaveViewer *const waves : AllWaves(states))
        TakeUpFormerCapture(*waves);
    QList<CapturingGroup> groups = GroupsOf(states.Debugged());
    for (int i = 0; i < states.Archives().NrOfArchives(); ++i) {
        MainAppCfgArchive &archive = *states.Archives().Archive(i);
        if (archive.IsRecord() && archive.Name().isEmpty()) // else it stays as it is
            groups += GroupsOf(archive.Sections());
    }
    const QList<StoredCapture> captures = CapturesOf(OpenProjectFile());
    for (const CapturingGroup &group : std::as_const(groups))
        FindWavesOf(group, captures);
    HoldCaptures(states);
}

void FindMissingWaves(PlanAndCores &states)
{
    const QList<StoredCapture> captures = CapturesOf(OpenProjectFile());
    for (const CapturingGroup &group : GroupsOf(states.Debugged())) {
        if (group.waves->SdfFile().isEmpty())
            FindWavesOf(group, captures);
    }
    HoldCaptures(states);
}

void StayWithWaves(PlanAndCores &states)
{
    const QString now = NextCaptureTime(states);
    for (CfgDBWaveViewer *const waves : AllWaves(states)) {
        if (waves->IsCapture() || waves->SdfFile().isEmpty())
            waves->SetSince(now);
    }
    HoldCaptures(states);
}

QString NextCaptureTime(PlanAndCores &states)
{
    quint64 time = CaptureTime(QDateTime::currentDateTime()).toULongLong();
    for (const StoredCapture &capture : CapturesOf(OpenProjectFile()))
        time = std::max({time, capture.time.toULongLong() + 1, capture.lastFailure.toULongLong() + 1});
    for (const CfgDBWaveViewer *const waves : AllWaves(states))
        time = std::max(time, waves->Since().toULongLong() + 1);
    return QString::number(time);
}

void MissWaves(PlanAndCores &states, const CfgDBWaveViewer &waves)
{
    for (const StoredCapture &capture : CapturesOf(OpenProjectFile())) {
        if (capture.file == waves.SdfFile()) // else it may be that of a copy's original
            NoteFailure(capture.file, NextCaptureTime(states));
    }
}

void TakeWaves(PlanAndCores &states, CfgDBWaveViewer *waves, const QString &file)
{
    const StoredCapture capture(file);
    FreeUsualNames(states, file);
    LinkUsualNames(file);
    if (waves) {
        if (const QString layout = LastLayout(*waves, capture);
            file.endsWith(".sdf") && QFile::exists(layout))
            QFile::copy(layout, LayoutOf(file));
        waves->SetCapture(file, capture.time);
        waves->SetOpenSdfFile(true);
    }
    HoldCaptures(states);
    RemoveFormerCaptures(states, capture);
}
