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
        if (item.file.Write(WavesCfgToXml(item.content), log, &reason))
            continue;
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
