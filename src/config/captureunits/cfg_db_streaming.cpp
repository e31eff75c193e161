#include "config/captureunits/cfg_db_streaming.h"

#include "fpga/catalogue/frequency_units.h"
#include "fpga/catalogue/mgt_kinds.h"

#include <algorithm>

void CfgDBStreaming::InvalidateMaxUserClocks()
{
    for (Limits &limit : limits)
        limit.userClock = -1;
}

void CfgDBStreaming::InvalidateMaxProbes()
{
    for (Limits &limit : limits)
        limit.probes = -1;
}

CfgDBStreaming::Config CfgDBStreaming::ConfigFromIndex(int index)
{
    return index >= 0 && index <= 3 ? Config{index >= 2, index % 2 == 1} : Config{};
}

bool CfgDBStreaming::ValidConfig(bool linkBandwidthOptimization, bool extendedSamplingFrequency,
                                 Config *proposal) const
{
    const int wanted = Config{linkBandwidthOptimization, extendedSamplingFrequency}.Index();
    // First the configurations above, then the plain one, then what is left below.
    int found = wanted;
    for (const int index : {wanted, wanted + 1, wanted + 2, wanted + 3, 0, wanted - 1, wanted - 2}) {
        if (index >= 0 && index <= 3 && limits[index].userClock != 0) {
            found = index;
            break;
        }
    }
    if (proposal)
        *proposal = ConfigFromIndex(found);
    return found == wanted;
}

// Samples travel in packets of words of 16 bits, with 4 words more for each packet. With the extended
// sampling frequency two samples lie side by side. Limits are compared by their lower 32 bits.
void CfgDBStreaming::CalcDefaultIp(int lanes, quint64 lineRate, int probes, quint32 samplingFrequency,
                                   int maxProbes)
{
    const auto lower = [](quint64 a, quint64 b) { return std::min(quint32(a), quint32(b)); };
    const auto roundedUp = [](quint64 a, quint64 b) { return (a + b - 1) / b; };

    Zero();
    if (lanes <= 0 || probes <= 0)
        InvalidateMaxUserClocks();
    if (lanes <= 0 || samplingFrequency == 0)
        InvalidateMaxProbes();
    if (lanes <= 0)
        return;

    const quint64 laneWidth = lineRate > GHzStr2HzUInt("16.375") ? 64 : lineRate > narrowPathLimit ? 32 : 16;
    const quint64 linkRate = lineRate * lanes;
    const quint64 linkWords = laneWidth * lanes / 16; // that the link takes at once

    for (const bool extended : {false, true}) {
        const quint64 side = extended ? 2 : 1; // samples side by side
        const quint64 wordBits = 16 / side;
        const quint64 packet = 128 / side;

        if (probes > 0) {
            const quint64 words = roundedUp(side * probes, 16);
            const quint64 linkClock = side * (lineRate / laneWidth);

            quint64 count = roundedUp(words, linkWords);
            quint64 bits = wordBits * count * linkWords * (packet * count + 4) / (packet * count);
            setMaxUserClock({false, extended}, lower(linkClock, linkRate / bits));
            if (words >= linkWords) {
                count = roundedUp(packet * words, linkWords);
                bits = wordBits * words * (count + 4) / count;
                setMaxUserClock({true, extended}, lower(linkClock, linkRate / bits));
            }
        }

        if (samplingFrequency > 0) {
            const quint32 sampleBits = quint32(linkRate / samplingFrequency); // that the link takes in time
            const quint64 words = sampleBits / 16;

            if (side * words >= linkWords) {
                const quint64 count = side * words / linkWords;
                const quint64 bits = wordBits * count * linkWords * (packet * count + 4) / (packet * count);
                const quint64 fitting = wordBits * linkWords * (count - (bits > sampleBits)) & ~15ull;
                setMaxProbes({false, extended}, lower(fitting, maxProbes));
            }
            if (words > 0) {
                const quint64 count = roundedUp(128 * words, linkWords);
                const bool tooMany = 16 * words * (count + 4) / count > sampleBits;
                const quint32 fitting = lower(wordBits * (side * words - tooMany) & ~15ull, maxProbes);
                if (roundedUp(side * fitting, 16) >= linkWords)
                    setMaxProbes({true, extended}, fitting);
            }
        }
    }
}

void CfgDBStreaming::CalcExtendedWidthIp(int lanes, quint64 lineRate, int laneWidth, int probes,
                                         quint32 samplingFrequency)
{
    Zero();
    if (lanes <= 0)
        return;
    const quint32 linkWords = quint32(probes - 1) / quint32(lanes * laneWidth);
    const quint32 userClock = quint32(lineRate / laneWidth / (quint64(linkWords) + 3));
    setMaxUserClock({}, userClock);
    setMaxProbes({}, samplingFrequency > userClock ? 0 : probes);
}
