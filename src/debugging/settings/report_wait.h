#pragma once

#include "foundation/hand_over.h"

#include <QSet>
#include <QString>

/// Lets a script wait for a report of each capture unit that it has started or stopped.
class ReportWait
{
public:
    static constexpr char timeOutText[] = "Waiting for first progress feedback timed out.";

    void Expect(const QList<int> &captureUnits)
    {
        awaited = {captureUnits.begin(), captureUnits.end()};
        std::exchange(allReported, HandOver()).MarkDone();
    }
    /// The unit has reported what is awaited, or never will.
    void Forget(int captureUnit)
    {
        if (awaited.remove(captureUnit) && awaited.isEmpty())
            allReported.MarkDone();
    }
    /// Delivers events meanwhile. False after five seconds.
    bool Wait() const { return awaited.isEmpty() || HandOver(allReported).WaitFor(std::chrono::seconds(5)); }

private:
    QSet<int> awaited;
    HandOver allReported;
};
