#pragma once

#include <QDeadlineTimer>
#include <QTest>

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
