#include "waveviewer/model/waves_cfg_write_cache.h"

#include <algorithm>
#include <utility>

WavesCfgWriteCache::WavesCfgWriteCache(std::chrono::milliseconds pause)
{
    timer.setSingleShot(true);
    timer.setInterval(pause);
    connect(&timer, &QTimer::timeout, this, [this] { background.start([this] { Flush(); }); });
}

WavesCfgWriteCache::~WavesCfgWriteCache()
{
    background.waitForDone();
    Flush();
}

void WavesCfgWriteCache::Follow(const CfgFile &file, const WavesCfgContent &content,
                                const QByteArray &document)
{
    const std::lock_guard afterTheWrite(writing);
    known = {file, content, document};
}

/// What the user has arranged, however it is looked at.
static QByteArray Arrangement(const WavesCfgContent &content)
{
    return WavesCfgToXml({false, 0, 0, {}, content.actions, content.rows, content.hiddenWaves});
}

/// Takes over into the document what another window has changed in the file. When both have arranged the
/// rows, the file is set aside; false when that fails.
bool WavesCfgWriteCache::MergeWithOthers(const Pending &item, QByteArray &document)
{
    if (known.file != item.file)
        return true;
    const auto noLog = [](const QString &, ZemLog::MessageType, bool) {}; // the write tells what is wrong
    const QByteArray found = item.file.Read(noLog);
    const std::optional<WavesCfgContent> theirs =
        found == known.document ? std::nullopt : WavesCfgFromXml(found);
    if (!theirs)
        return true;

    WavesCfgContent content = item.content;
    const auto takeOver = [&](auto... fields) { // unless one of them has changed here
        if (((content.*fields == known.content.*fields) && ...))
            ((content.*fields = (*theirs).*fields), ...);
    };
    takeOver(&WavesCfgContent::shortSignalNames);
    takeOver(&WavesCfgContent::viewerUnit);
    takeOver(&WavesCfgContent::firstSample, &WavesCfgContent::lastSample);

    const QByteArray before = Arrangement(known.content);
    const QByteArray ours = Arrangement(content);
    const QByteArray others = Arrangement(*theirs);
    if (ours == before) {
        content.actions = theirs->actions;
        content.rows = theirs->rows;
        content.hiddenWaves = theirs->hiddenWaves;
    } else if (others != before && others != ours) {
        QString newName;
        if (!item.file.SetAside(noLog, newName))
            return false;
        emit Log(tr("Another window has arranged the waves, too. Its layout is kept as '%1'.").arg(newName),
                 ZemLog::Warning);
    }
    document = WavesCfgToXml(content);
    return true;
}

void WavesCfgWriteCache::Write(const CfgFile &file, const WavesCfgContent &content)
{
    {
        const std::lock_guard lock(mutex);
        std::erase_if(pending, [&](const Pending &older) { return older.file == file; });
        pending.push_back({file, content});
    }
    QMetaObject::invokeMethod(&timer, qOverload<>(&QTimer::start)); // in the timer's thread
}

void WavesCfgWriteCache::Flush()
{
    const std::lock_guard oneAtATime(writing);
    std::vector<Pending> toWrite;
    {
        const std::lock_guard lock(mutex);
        toWrite.swap(pending);
    }
    const auto log = [this](const QString &text, ZemLog::MessageType type, bool msgBox) {
        emit Log(text, type, msgBox);
    };
    for (Pending &item : toWrite) {
        QString reason; // an appliance logs its own
        const QByteArray own = WavesCfgToXml(item.content);
        QByteArray document = own;
        if (MergeWithOthers(item, document) && item.file.Write(document, log, &reason)) {
            if (known.file == item.file)
                known = {item.file, item.content, own};
            continue;
        }
        if (!std::exchange(item.reported, true))
            log("Failed to write file " + item.file.getFileName() + (reason.isEmpty() ? "" : ": ") + reason + '.',
                ZemLog::Error, false);
        const std::lock_guard lock(mutex);
        if (std::ranges::find(pending, item.file, &Pending::file) == pending.end())
            pending.push_back(std::move(item));
    }
}

void WavesCfgWriteCache::Discard(const CfgFile &file)
{
    const std::lock_guard afterTheWrite(writing);
    const std::lock_guard lock(mutex);
    std::erase_if(pending, [&](const Pending &older) { return older.file == file; });
}
