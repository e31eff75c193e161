#pragma once

#include "foundation/tests/standins/dialog_user.h"

#include <QElapsedTimer>
#include <QFile>
#include <QLabel>

/// In milliseconds: what a step that takes no time may take all the same.
constexpr int slowMachine = 5000;

/// The user of a window that waits for another program: sees for whom, and clicks "Abort". Knows whether the
/// GUI thread went on delivering events until then.
class ImpatientUser
{
public:
    ImpatientUser()
    {
        QObject::connect(&timer, &QTimer::timeout, &timer, [this] {
            const qint64 now = sinceStart.elapsed();
            if (shownAfter < 0)
                Beat(now);
            const QWidget *front = QApplication::activeModalWidget();
            if (!front || front->objectName() != "WaitingWindow" || !front->isVisible())
                return sinceShown.invalidate();
            if (!sinceShown.isValid()) {
                sinceShown.start();
                seenAt = now;
            }
            if (sinceShown.elapsed() < 200) // nobody is quicker
                return;
            if (shownAfter < 0) {
                shownAfter = seenAt;
                for (const QLabel *label : front->findChildren<QLabel *>())
                    text += label->text();
            }
            for (QAbstractButton *button : front->findChildren<QAbstractButton *>())
                button->click();
        });
        sinceStart.start();
        timer.start(5);
    }

    /// In milliseconds from the beginning; -1 when no waiting was shown.
    qint64 ShownAfter() const { return shownAfter; }
    QString Text() const { return text; }

    /// Whether the window answered at least every 100 ms. Where the waiting was shown, only the time in which
    /// the call hung counts.
    bool WindowWasAlive() const
    {
        qint64 longest = 0;
        for (const auto &[end, length] : pauses) {
            if (end - length >= shownAfter - 900)
                longest = std::max(longest, length);
        }
#if defined(__SANITIZE_THREAD__) || defined(__SANITIZE_ADDRESS__)
        constexpr int limit = 500; // where making a window takes many times as long
#else
        constexpr int limit = 100;
#endif
        if (longest > limit)
            qWarning("The window paused for %lld ms.", longest);
        return longest <= limit;
    }

private:
    /// What the machine made the thread wait for a processor isn't the window's fault.
    void Beat(qint64 now)
    {
        QFile schedule("/proc/thread-self/schedstat");
        const bool known = schedule.open(QIODevice::ReadOnly);
        const qint64 waited = known ? schedule.readAll().split(' ').value(1).toLongLong() / 1'000'000 : 0;
        pauses += {now, now - lastBeat - (waited - waitedBefore)};
        lastBeat = now;
        waitedBefore = waited;
    }

    QTimer timer;
    QElapsedTimer sinceStart, sinceShown;
    qint64 seenAt = -1; // when the window that stands now was first seen
    qint64 shownAfter = -1;
    QString text;

    QList<std::pair<qint64, qint64>> pauses; // their end and length
    qint64 lastBeat = 0;
    qint64 waitedBefore = 0;
};
