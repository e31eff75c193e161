#include "zpserver/capture/sampler.h"

Sampler::Sampler(const CaptureDocuments &documents, quint32 unit, bool forced)
    : Sampler(documents.at(unit), forced ? EquationResults{~Truth(), ~Truth()} : Evaluate(documents, unit),
              forced)
{
}

Sampler::Sampler(const CaptureDocument &document, const EquationResults &results, bool forced)
    : qualified(results.qualification), triggers(results.trigger),
      storing(qualified,
              !forced && document.config.getQualificationCounterEnable()
                  ? quint32(document.config.getQualificationCounterValue())
                  : 1,
              document.config.getQualificationCounterContiguous()),
      triggering(triggers,
                 !forced && document.config.getTriggerCounterEnable()
                     ? quint32(document.config.getTriggerCounterValue())
                     : 1,
                 document.config.getTriggerCounterContiguous()),
      size(document.config.getSamplesPerCapture()),
      triggerPosition(quint64(document.config.getTriggerPosition())),
      triggerDelay(forced ? 0 : document.triggerDelay)
{
}

void Sampler::Rewind()
{
    lastCycle = ~0ULL;
    sample = 0;
}

quint64 Sampler::Next()
{
    if (sample == 0)
        BeginCapture();
    if (sample == triggerPosition) {
        if (CycleCounter ahead = storing; ahead.Next() == triggerCycle) // it isn't stored twice
            storing = ahead;
        lastCycle = triggerCycle;
    } else {
        lastCycle = storing.Next();
    }
    if (++sample == size)
        sample = 0;
    return lastCycle;
}

/// Finds the trigger, and leaves the storing where it yields the capture's first sample.
void Sampler::BeginCapture()
{
    storing.StartAt(lastCycle + 1);
    CycleCounter armed = storing;
    armed.Skip(triggerPosition);
    triggering.StartAt(armed.getCursor());
    triggerCycle = triggering.Next() + triggerDelay;
    // Each sample that is stored while the trigger is awaited pushes the oldest one out.
    storing.Skip(armed.FiresBefore(triggerCycle));
}
