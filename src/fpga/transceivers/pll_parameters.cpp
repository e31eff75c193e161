#include "fpga/transceivers/pll_parameters.h"

quint64 DownstreamRate::Of(quint64 lineRate) const
{
    if (symmetric)
        return division == 0 ? 0 : lineRate / division;

    quint64 rate = lineRate;
    while (rate > 1'563'000'000)
        rate /= 2;
    while (rate > 0 && rate <= 650'000'000)
        rate *= 2;
    return rate;
}

quint32 DownstreamRate::OutDiv(quint64 lineRate, quint32 transmitterOutDiv) const
{
    if (symmetric)
        return transmitterOutDiv * division;
    return quint32(double(lineRate) / double(Of(lineRate)) * transmitterOutDiv);
}
