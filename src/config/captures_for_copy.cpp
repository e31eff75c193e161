#include "config/captures_for_copy.h"

#include "config/waves_of_core.h"
#include "foundation/files/replace_file.h"
#include "foundation/work_stop.h"

#include <QDir>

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
    FollowFiles(states, copy);
    for (const QString &file : CapturesOfStates(states)) {
        if (copies.contains(file) || !QFile::exists(file) || NameInProject(file, copy) == file)
            continue;
        chosen += file;
        copies[file] = FreeName(UsualName(NameInProject(file, copy)), StoredCapture(file).time);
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
    for (const QString &capture : std::as_const(chosen)) {
        StoredCapture copied(copies[capture]);
        copied.project = copy;
        Note(copied);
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
