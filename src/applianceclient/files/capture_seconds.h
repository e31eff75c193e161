#pragma once

#include <map>
#include <mutex>
#include <QDeadlineTimer>
#include <QString>

/// Appliances tell the time of a capture to the second. Once that is over and the capture is still there, no
/// later one can look the same in a listing, and its files needn't be read any more. Any thread may ask.
class CaptureSeconds
{
public:
    /// Counts from the first time that a capture is asked for.
    bool IsOver(const QString &capture)
    {
        const std::lock_guard lock(mutex);
        return seconds.try_emplace(capture, Second()).first->second.end.hasExpired();
    }
    void NoteOutlived(const QString &capture)
    {
        const std::lock_guard lock(mutex);
        seconds[capture].isOutlived = true;
    }
    bool HasOutlived(const QString &capture)
    {
        const std::lock_guard lock(mutex);
        const auto second = seconds.find(capture);
        return second != seconds.end() && second->second.isOutlived;
    }

private:
    struct Second {
        QDeadlineTimer end = QDeadlineTimer(2000); // the appliance's clock may tick coarsely
        bool isOutlived = false;
    };

    std::mutex mutex;
    std::map<QString, Second> seconds; // by the captures' marks
};
