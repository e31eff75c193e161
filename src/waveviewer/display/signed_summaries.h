#pragma once

#include "waveviewer/display/analog_scale.h"
#include "waveviewer/model/sdf_intf.h"

#include <functional>

/// Finds the lowest and the highest value in the summaries of a signed curve.
///
/// Stored summaries order values without regard to their signs: where both occur, the smallest and the
/// largest one lie around zero. The finer levels tell the others, and at last the samples. The database is
/// given free again and again meanwhile.
class SignedSummaries
{
public:
    /// GoOn is asked before each piece of a few thousand values. After a false the result is worth nothing.
    SignedSummaries(SdfIntf *sdfIntf, const WaveLook &look, std::function<bool()> goOn);

    /// Whether there is anything to find.
    static bool Matter(const WaveLook &look, const std::vector<WaveStretch> &values);
    std::vector<WaveStretch> Exact(const std::vector<WaveStretch> &values) const;

private:
    ValueRun Exact(const ValueRun &summaries, quint8 level) const;
    void ReadFiner(const DecodedBlockMemory &summaries, quint32 first, quint32 end, quint8 level) const;

    SdfIntf *sdfIntf;
    const WaveLook look;
    const AnalogScale scale;
    std::function<bool()> goOn;
};
