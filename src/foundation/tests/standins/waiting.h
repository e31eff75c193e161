#pragma once

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QTest>
#include <QTimer>

/// In milliseconds: how long a test waits for what has to come. Only a fault uses it up, so it is long enough
/// for a sanitizer on a machine under heavy load.
constexpr int patience = 120'000;

/// Delivers events until the condition holds, and doesn't ask it again after that. False when it never did.
template <typename Condition>
bool WaitUntil(Condition holds)
{
    const QDeadlineTimer limit(patience);
    while (!holds()) {
        if (limit.hasExpired())
            return false;
        QTest::qWait(20);
    }
    return true;
}

/// Whether the GUI thread goes on delivering events, which it shall do at least every 100 ms.
class GuiPulse
{
public:
    GuiPulse()
    {
        QObject::connect(&timer, &QTimer::timeout, &timer, [this] {
            const qint64 pause = sinceLast.restart();
            lost += pause > 100 ? pause : 0;
        });
        timer.start(10);
        sinceLast.start();
    }

    /// In milliseconds: all pauses that were too long. A loaded machine makes some.
    qint64 Lost() const { return lost + (sinceLast.elapsed() > 100 ? sinceLast.elapsed() : 0); }

private:
    QTimer timer;
    QElapsedTimer sinceLast;
    qint64 lost = 0;
};

/// What a failed wait prints. A test that has a log to show hides this with a member of the same name.
inline QString Circumstances() { return {}; }

#define EVENTUALLY(...)                                                                                      \
    QVERIFY2(WaitUntil([&] { return bool(__VA_ARGS__); }), qPrintable(#__VA_ARGS__ "\n" + Circumstances()))

#define EVENTUALLY_EQUAL(actual, expected)                                                                   \
    do {                                                                                                     \
        if (!WaitUntil([&] { return (actual) == (expected); })) {                                            \
            QCOMPARE(actual, expected);                                                                      \
        }                                                                                                    \
    } while (false)
