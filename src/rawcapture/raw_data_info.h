#pragma once

#include "capturetypes/capture_config_vantel.h"
#include "foundation/results/zem_res.h"

class XmlElement;

/// The description (.rawi) that lies beside the raw samples (.rawd) of a capture.
class RawDataInfo
{
public:
    static constexpr char formatId[] = "da9cf284-1b1f-4852-9de5-1849e0804fd0";

    ZemRes ReadFile(const QString &fileName);
    /// Forgets the signals.
    void Clear() { signalList.clear(); }

    /// In the order in which they lie in a sample.
    int SignalCount() const { return int(signalList.size()); }
    /// Null for an index outside the list.
    const CaptureConfigVantel::Signal *SignalAt(int index) const
    {
        return index >= 0 && index < SignalCount() ? &signalList[index] : nullptr;
    }

    quint64 getNrOfCaptures() const { return nrOfCaptures; }
    quint64 getSamplesPerCapture() const { return samplesPerCapture; }
    quint64 getTriggerPosition() const { return triggerPosition; }
    /// In bits.
    quint64 getSignalPadding() const { return signalPadding; }
    // In hertz.
    quint64 getSamplingFrequency() const { return samplingFrequency; }

    /// All of it, as the conversion into this signal database takes it.
    CaptureConfigVantel MakeVantelConfig(const QString &samplesFile) const;

private:
    void ReadSignals(const XmlElement &list);
    void ReadCapture(const XmlElement &capture);

    QList<CaptureConfigVantel::Signal> signalList;
    quint64 nrOfCaptures = 0;
    quint64 samplesPerCapture = 0;
    quint64 triggerPosition = 0;
    quint64 signalPadding = 0;
    quint64 samplingFrequency = 0;
    quint64 crossTriggerFrequency = 0;
};
