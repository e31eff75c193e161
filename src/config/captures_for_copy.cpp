#include "config/captures_for_copy.h"

#include "config/waves_of_core.h"
#include "foundation/files/replace_file.h"
#include "foundation/work_stop.h"

#include <QDir>

/// What this file of a project is called in another one. Only captures go along.
static QString InProject(const QString &file, const QString &from, const QString &to)
{
    const bool isCapture = !ProjectOfCapture(file).isEmpty();
    for (const bool hasFolder : {true, false}) {
        const auto begin = [hasFolder](const QFileInfo &project) {
            const QString name = '/' + project.completeBaseName();
            return project.path() + (hasFolder ? name : QString()) + name + "_cu";
        };
        if (const QString own = begin(QFileInfo(from)); isCapture && file.startsWith(own))
            return begin(QFileInfo(to)) + file.sliced(own.size());
    }
    return file;
}

CapturesForCopy::CapturesForCopy(const QString &project, const QString &copy) : project(project), copy(copy)
{
}

CapturesForCopy::~CapturesForCopy()
{
    if (staged.isEmpty())
        return;
    for (const Staged &file : std::as_const(staged))
        QFile::remove(file.name);
    const QFileInfo file(copy);
    file.dir().rmdir(file.completeBaseName()); // when it is empty
}

/// A capture that ends meanwhile replaces files.
QStringList CapturesForCopy::Missing() const
{
    QStringList files = CaptureFiles(project);
    files.removeIf([this](const QString &file) {
        return staged.contains(file) && staged[file].modified == QFileInfo(file).lastModified();
    });
    return files;
}

QString CapturesForCopy::Copy(const std::function<void(int)> &showProgress)
{
    const std::stop_token stop = WorkStop();
    for (QStringList missing; !(missing = Missing()).isEmpty();) {
        qint64 size = 0;
        for (const QString &file : std::as_const(missing))
            size += QFileInfo(file).size();
        qint64 done = 0;
        for (const QString &file : std::as_const(missing)) {
            const QString place = InProject(file, project, copy);
            QDir().mkpath(QFileInfo(place).path());
            if (staged.contains(file))
                QFile::remove(staged[file].name);
            staged[file] = {QFileInfo(file).lastModified(), TemporaryName(place)};
            QString reason;
            const bool copied = CopyFile(file, staged[file].name, reason, [&](qint64 bytes) {
                done += bytes;
                showProgress(int(100 * done / std::max(size, done)));
                return !stop.stop_requested();
            });
            if (!copied && QFile::exists(file))
                return place + ": " + reason;
        }
    }
    return {};
}

static void RenameFiles(PlanAndCores &states, const std::function<QString(const QString &)> &newName)
{
    for (ProjectSections *state : AllStates(states)) {
        for (CfgDBWaveViewer *const waves : state->designDebugging.WaveViewers()) {
            const bool isOpen = waves->OpenSdfFile();
            waves->SetSdfFile(newName(waves->SdfFile()), waves->IsRemoteFile());
            waves->SetOpenSdfFile(isOpen);
        }
    }
}

void CapturesForCopy::Rename(PlanAndCores &states)
{
    RenameFiles(states, [&](const QString &file) {
        const QString name = InProject(file, project, copy);
        if (!formerName.contains(name)) // else that of the debugged state counts, which comes first
            formerName[name] = file;
        return name;
    });
}

void CapturesForCopy::RenameBack(PlanAndCores &states) const
{
    RenameFiles(states, [&](const QString &file) { return formerName.value(file, file); });
}

bool CapturesForCopy::AreReferredTo(const PlanAndCores &states, const QString &project)
{
    return std::ranges::any_of(AllStates(states), [&](const ProjectSections *state) {
        return std::ranges::any_of(state->designDebugging.WaveViewers(), [&](const CfgDBWaveViewer *waves) {
            return InProject(waves->SdfFile(), project, {}) != waves->SdfFile();
        });
    });
}

QString CapturesForCopy::PutInPlace(Present present)
{
    for (const QString &file : present == Present::BelongsToCopy ? QStringList() : CaptureFiles(copy)) {
        if (present == Present::SetAside)
            SetFileAside(file);
        else
            QFile::remove(file);
    }
    for (auto file = staged.begin(); file != staged.end(); ++file)
        GiveWay(StoredCapture(InProject(file.key(), project, copy)));
    QString problem;
    for (auto file = staged.begin(); file != staged.end();) {
        const QString place = InProject(file.key(), project, copy);
        if (!StoredCapture(place).HasUsualName())
            QFile::remove(place); // the same capture
        if (QFile copied(file->name); copied.rename(place)) {
            file = staged.erase(file);
        } else {
            problem = place + ": " + copied.errorString();
            ++file;
        }
    }
    return problem;
}
