#include "config/captures_for_copy.h"

#include "config/waves_of_core.h"
#include "foundation/files/replace_file.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/work_stop.h"

#include <QDir>

/// What the capture is called in this project, where it may be already.
static QString NameInProject(const QString &capture, const QString &project)
{
    const QFileInfo file(project);
    const QString folder = capture.endsWith(".rsdf") ? file.path() : CaptureFolder(project);
    const qsizetype place = capture.lastIndexOf("_cu");
    if (capture.first(place) == folder + '/' + file.completeBaseName())
        return capture;
    const QString usual = folder + '/' + file.completeBaseName() + UsualName(capture.sliced(place));
    QString name;
    for (quint64 time = StoredCapture(capture).time.toULongLong(); name.isEmpty() || QFile::exists(name);
         ++time)
        name = OwnName(usual, QString::number(time));
    return name;
}

/// Somebody may have moved the project's folder, and all in it, to where the copy goes. Wherever it is on the
/// same disk, it is still the program's current one.
static void FollowFolder(PlanAndCores &states, const QString &copy)
{
    const QString former = QFileInfo(OpenProjectFile()).path();
    for (const QString &folder : {QFileInfo(copy).path(), QDir::currentPath()}) {
        for (CfgDBWaveViewer *const waves : AllWaves(states)) {
            QString file = waves->SdfFile();
            if (file.startsWith(former + '/') && !QFile::exists(file) &&
                QFile::exists(file.replace(0, former.size(), folder)))
                waves->SetCapture(file, waves->CaptureTime());
        }
    }
}

CapturesForCopy::~CapturesForCopy()
{
    if (copies.isEmpty())
        return;
    std::ranges::for_each(std::as_const(copies), RemoveCapture);
    const QFileInfo file(copy);
    file.dir().rmdir(file.completeBaseName()); // when it is empty
}

bool CapturesForCopy::Choose(PlanAndCores &states)
{
    chosen.clear();
    FollowFolder(states, copy);
    for (const CfgDBWaveViewer *const waves : AllWaves(states)) {
        const QString &file = waves->SdfFile();
        if (!waves->IsCapture() || copies.contains(file) || !QFile::exists(file))
            continue;
        if (const QString name = NameInProject(file, copy); name != file) {
            chosen += file;
            copies[file] = name;
        }
    }
    return !chosen.isEmpty();
}

QString CapturesForCopy::Copy(const std::function<void(int)> &showProgress)
{
    const std::stop_token stop = WorkStop();
    QList<std::pair<QString, QString>> files;
    qint64 size = 0, done = 0;
    for (const QString &capture : std::as_const(chosen)) {
        const QStringList from = FilesOfCapture(capture), to = FilesOfCapture(copies[capture]);
        for (int i = 0; i < from.size(); ++i) {
            if (!QFile::exists(from[i]))
                continue;
            files.emplaceBack(from[i], to[i]);
            size += QFileInfo(from[i]).size();
        }
    }
    for (const auto &[from, to] : std::as_const(files)) {
        QDir().mkpath(QFileInfo(to).path());
        QString reason;
        const bool isCopied = CopyFile(from, to, reason, [&](qint64 bytes) {
            done += bytes;
            showProgress(int(100 * done / std::max(size, done)));
            return !stop.stop_requested();
        });
        if (!isCopied)
            return to + ": " + reason;
    }
    return {};
}

void CapturesForCopy::Refer(PlanAndCores &states)
{
    const QString last = LastCaptureTime(states, copy); // a former copy may have captured
    for (CfgDBWaveViewer *const waves : AllWaves(states)) {
        former += *waves;
        if (const auto copied = copies.constFind(waves->SdfFile()); copied != copies.cend())
            waves->SetCapture(*copied, waves->CaptureTime());
        waves->SetSince(last);
    }
}

/// But for a capture that has ended meanwhile.
void CapturesForCopy::ReferBack(PlanAndCores &states) const
{
    const QList<CfgDBWaveViewer *> all = AllWaves(states);
    for (int i = 0; i < std::min(all.size(), former.size()); ++i) {
        const QString &file = former[i].SdfFile();
        if (all[i]->SdfFile() == copies.value(file, file))
            *all[i] = former[i];
    }
}
