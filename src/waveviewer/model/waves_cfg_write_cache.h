#pragma once

#include "waveviewer/model/cfg_file.h"
#include "waveviewer/model/waves_cfg_xml.h"

#include <chrono>
#include <mutex>
#include <QDeadlineTimer>
#include <QThreadPool>
#include <QTimer>

/// Writes a waves configuration when the user has paused for a while, in place of once for every change. Who
/// never pauses gets it written now and then all the same.
///
/// Several windows may show one database. Each writes only what has changed in it, and leaves the rest as it
/// finds it in the file.
///
/// It may be used from any thread. The delayed write runs in the background, so that neither a slow link nor
/// a large configuration holds up the window.
class WavesCfgWriteCache : public QObject
{
    Q_OBJECT

public:
    explicit WavesCfgWriteCache(std::chrono::milliseconds pause = std::chrono::seconds(5));
    /// Writes what is pending.
    ~WavesCfgWriteCache() override;

    /// To be called when the window begins to show this content, made from the document in the file; that is
    /// empty when there is no file.
    void Follow(const CfgFile &file, const WavesCfgContent &content, const QByteArray &document);
    /// Has a file written soon, in place of what was pending for it. Never waits for a write.
    void Write(const CfgFile &file, const WavesCfgContent &content);
    /// Returns when what was pending is written. What can't be written is kept for the next time.
    void Flush();
    /// Forgets what is pending for a file.
    void Discard(const CfgFile &file);

signals:
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false);

private:
    struct Pending {
        CfgFile file;
        WavesCfgContent content;
        bool reported = false; // that it can't be written
    };

    /// What the window shows, and the document that it makes of that.
    struct Known {
        std::optional<CfgFile> file;
        WavesCfgContent content;
        QByteArray document;
    };

    std::optional<QByteArray> MergeWithOthers(const Known &now, const CfgFile::Log &log);

    std::mutex writing; // held for as long as a write takes, and taken before the other
    /// As it was when the window last read or wrote its file, which holds the document since then unless
    /// another window has written to it.
    Known known;
    /// The last write, when it failed, and what it was to leave in the file: an appliance may have done it
    /// all the same.
    std::optional<std::pair<QByteArray, Known>> unanswered;
    std::mutex mutex;
    std::vector<Pending> pending; // one for each file
    const std::chrono::milliseconds pause;
    QTimer timer;
    QDeadlineTimer latest; // for the first of the changes since the last write
    QThreadPool background;
};
