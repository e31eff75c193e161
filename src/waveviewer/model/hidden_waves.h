#pragma once

#include "waveviewer/model/wave_cfg.h"

#include <QSet>

/// The waves that the user took out of view, so that they come back as they looked. One for each signal
/// that no row shows; none has its bits inside.
class HiddenWaves : public CfgObject
{
public:
    HiddenWaves() : CfgObject(Undefined) {}

    /// Takes in a WaveCfg without bits, in place of an earlier one of the signal.
    void AddWave(std::unique_ptr<CfgObject> wave);

    bool HasWave(quint32 signalId) const { return signalIds.contains(signalId); }

    /// Null when the signal isn't hidden.
    std::unique_ptr<CfgObject> TakeWave(quint32 signalId);
    /// Takes out the waves that the condition picks.
    CfgObjects TakeWaves(const std::function<bool(const WaveCfg *)> &pick);

private:
    QSet<quint32> signalIds; // of the waves
};
