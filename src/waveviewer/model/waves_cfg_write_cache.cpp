#include "waveviewer/model/waves_cfg_write_cache.h"

#include <algorithm>
#include <utility>

WavesCfgWriteCache::WavesCfgWriteCache(std::chrono::milliseconds pause) : pause(pause)
{
    timer.setSingleShot(true);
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
    unanswered.reset();
}

/// What the user has arranged, however it is looked at.
static QByteArray Arrangement(const WavesCfgContent &content)
{
    return WavesCfgToXml({false, 0, 0, {}, content.actions, content.rows, content.hiddenWaves});
}

/// What the file is to hold: what the window shows, with what another window has changed in the file. When
/// both have arranged the rows, the file is set aside. No value when that fails, or the file can't be read.
///
/// It is empty when there is nothing to write: the other window has reset the rows, and this one has only
/// looked at them, or the file is the layout of another core's capture by now.
std::optional<QByteArray> WavesCfgWriteCache::MergeWithOthers(const Known &now, const CfgFile::Log &log)
{
    if (known.file != now.file)
        return now.document;
    bool isReadable = true;
    const QByteArray found = now.file->Read([&](const QString &text, ZemLog::MessageType type, bool msgBox) {
        isReadable = false;
        log(text, type, msgBox);
    });
    if (!isReadable)
        return {};
    if (unanswered && unanswered->second.file == now.file && unanswered->first == found)
        known = unanswered->second;
    if (found == known.document)
        return now.document;

    const QByteArray before = Arrangement(known.content);
    if (found.isEmpty() && !unanswered && Arrangement(now.content) == before)
        return QByteArray();
    const std::optional<WavesCfgContent> theirs = WavesCfgFromXml(found);
    if (!theirs)
        return now.document;
    if (theirs->captor != now.content.captor && now.file->HasOtherWaves())
        return QByteArray();

    WavesCfgContent content = now.content;
    const auto takeOver = [&](auto... fields) { // unless one of them has changed here
        if (((content.*fields == known.content.*fields) && ...))
            ((content.*fields = (*theirs).*fields), ...);
    };
    takeOver(&WavesCfgContent::shortSignalNames);
    takeOver(&WavesCfgContent::viewerUnit);
    takeOver(&WavesCfgContent::firstSample, &WavesCfgContent::lastSample);

    const QByteArray ours = Arrangement(content);
    const QByteArray others = Arrangement(*theirs);
    if (ours == before) {
        content.actions = theirs->actions;
        content.rows = theirs->rows;
        content.hiddenWaves = theirs->hiddenWaves;
    } else if (others != before && others != ours) {
        QString newName;
        if (!now.file->SetAside(log, newName))
            return {};
        emit Log(tr("Another window has arranged the waves, too. Its layout is kept as '%1'.").arg(newName),
                 ZemLog::Warning);
    }
    return WavesCfgToXml(content);
}

void WavesCfgWriteCache::Write(const CfgFile &file, const WavesCfgContent &content)
{
    {
        const std::lock_guard lock(mutex);
        std::erase_if(pending, [&](const Pending &older) { return older.file == file; });
        pending.push_back({file, content});
    }
    QMetaObject::invokeMethod(&timer, [this] { // in its thread
        if (!timer.isActive())
            latest.setRemainingTime(6 * pause);
        timer.start(std::min(pause, std::chrono::milliseconds(latest.remainingTime())));
    });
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
        const Known now = {item.file, item.content, WavesCfgToXml(item.content)};
        const std::optional<QByteArray> document = MergeWithOthers(now, log);
        if (document && (document->isEmpty() || item.file.Write(*document, log, &reason))) {
            if (known.file == item.file)
                known = now;
            unanswered.reset();
            continue;
        }
        if (document)
            unanswered = {*document, now};
        if (!std::exchange(item.reported, true))
            log("Failed to write file " + item.file.getFileName() + (reason.isEmpty() ? "" : ": ") + reason +
                    '.',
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
