#include "analog_scale.h"

#include "value_type.h"

#include <cstring>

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

quint64 AnalogScale::Order(const uchar *value) const
{
    const size_t start = skippedBits / 8;
    const quint32 shift = skippedBits % 8;
    quint64 number = 0;
    std::memcpy(&number, value + start, std::min(length - start, sizeof number));
    if (shift > 0)
        number = number >> shift | quint64(value[start + sizeof number]) << (64 - shift);

    // Signed values move up by half of the range, so that the lowest becomes 0.
    if (radix == RadixTwosComplement)
        return number ^ signBit;
    if (radix == RadixSigBit)
        return number < signBit ? number + signBit : signBit - (number - signBit);
    return number;
}

int AnalogScale::Height(quint64 order) const
{
    if (order <= lowest)
        return 0;
    if (order >= highest)
        return pixelRange;
    return int(double(order - lowest) * pixelRange / double(highest - lowest));
}
