#pragma once

#include "foundation/hand_over.h"

#include <atomic>
#include <QObject>

/// A long export or download. The window that started it waits, but stays alive.
class ExchangeJob : public QObject
{
    Q_OBJECT

public:
    /// Has the work end soon. May be called at any time, from any thread.
    virtual void Abort() { abortRequested = true; }
    bool AbortRequested() const { return abortRequested; }
    /// Why it has failed.
    const QString &Problem() const { return problem; }
    /// Returns when the work is over, to be called while it runs.
    void WaitDone() const { done.Wait(); }

signals:
    void Progress(double percent);
    /// The work is over, though whoever started it may still be waiting for a window that the user opened.
    void Ended();

protected:
    /// Does the work in a thread of the pool and returns when it is over.
    void Run(const std::function<void()> &work);

    std::atomic<bool> abortRequested = false;
    QString problem;

private:
    HandOver done;
};
