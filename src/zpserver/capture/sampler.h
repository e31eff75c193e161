#pragma once

#include "zpserver/capture/equations.h"

/// Tells which clock cycles the captures of one start consist of, sample by sample.
class Sampler
{
public:
    /// A forced start ignores equations and counters.
    Sampler(const CaptureDocuments &documents, quint32 unit, bool forced);
    Q_DISABLE_COPY_MOVE(Sampler)

    bool EverStores() const { return storing.EverFires(); }
    bool EverTriggers() const { return triggering.EverFires(); }

    /// Back to the first sample of the first capture.
    void Rewind();
    /// The cycle of the next sample; one capture follows the other. Only if it ever stores and triggers.
    quint64 Next();

private:
    Sampler(const CaptureDocument &document, const EquationResults &results, bool forced);
    void BeginCapture();

    const CycleSet qualified;
    const CycleSet triggers;
    CycleCounter storing;
    CycleCounter triggering;
    const quint64 size;
    const quint64 triggerPosition;
    const quint64 triggerDelay;

    // Cycles may wrap, so only their differences are compared.
    quint64 triggerCycle = 0;
    quint64 lastCycle = ~0ULL;
    quint64 sample = 0; // of the capture
};
