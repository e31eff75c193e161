#pragma once

#include "config/plan_and_cores.h"

/// The captures that a project shows, or will show when debugging comes to their core, on their way into a
/// copy of it, which is about to be saved. They get new names there, and replace nothing.
class CapturesForCopy
{
public:
    explicit CapturesForCopy(const QString &copy) : copy(copy) {}
    /// Removes them again, unless they were kept.
    ~CapturesForCopy();
    Q_DISABLE_COPY_MOVE(CapturesForCopy)

    /// Whether there are some to be copied yet: a capture may end meanwhile.
    bool Choose(PlanAndCores &states);
    /// For a thread of its own. Ends early when its work is given up. Gives what went wrong.
    QString Copy(const std::function<void(int percent)> &showProgress);
    /// From now on these states refer to the copies.
    void Refer(PlanAndCores &states);
    void ReferBack(PlanAndCores &states) const;
    void Keep() { copies.clear(); }

private:
    const QString copy;
    QMap<QString, QString> copies; // by the original
    QStringList chosen;
    QList<CfgDBWaveViewer> former;
};
