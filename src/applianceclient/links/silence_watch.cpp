#include "applianceclient/links/silence_watch.h"

#include "applianceclient/discovery/vt_vantel_version.h"
#include "foundation/hand_over.h"

#include <QDeadlineTimer>

static constexpr std::chrono::seconds period(5); // also the limit of a question
static constexpr int missesOfALoss = 2;          // a short outage shall cost nobody a session

std::jthread WatchForSilence(const QHostAddress &address, const std::function<void()> &lost)
{
    return std::jthread([address, lost](std::stop_token stop) {
        const HandOver stopped;
        const std::stop_callback wake(stop, [stopped] { stopped.MarkDone(); });
        QDeadlineTimer next(period);
        for (int misses = 0; misses < missesOfALoss;) {
            if (stopped.WaitFor(std::chrono::milliseconds(next.remainingTime())))
                return;
            next.setRemainingTime(period);
            QString version, build;
            const bool missed = VtVantelVersion(stop).GetVantelVersion(address, version, build).HasError();
            misses = missed ? misses + 1 : 0;
        }
        if (!stop.stop_requested())
            lost();
    });
}
