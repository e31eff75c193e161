#include "waveviewer/display/analog_scale.h"

AnalogScale::AnalogScale(const WaveLook &look, int pixelRange)
    : skippedBits(std::max(64U, look.widthInBits) - 64), length((look.widthInBits + 7) / 8),
      signBit(1ULL << (std::min(64U, look.widthInBits) - 1)), radix(look.radix),
      lowest(look.analog.rangeMinimum), highest(look.analog.rangeMaximum)
{
    // A range of one's own is only offered for waves of up to 64 bits.
    if (look.analog.rangeAutomatic || skippedBits > 0) {
        lowest = 0;
        highest = signBit - 1 + signBit;
    }
    this->pixelRange = highest > lowest ? std::max(0, pixelRange) : 0;
}

int AnalogScale::Height(quint64 order) const
{
    if (order <= lowest)
        return 0;
    if (order >= highest)
        return pixelRange;
    return int(double(order - lowest) * pixelRange / double(highest - lowest));
}
