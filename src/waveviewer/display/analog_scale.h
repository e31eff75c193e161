#pragma once

#include "signaldb/decoder/value_type.h"
#include "waveviewer/display/wave_drawing.h"

/// Maps the values of an analog wave to heights.
class AnalogScale
{
public:
    /// The heights go from 0 to the range in pixels.
    AnalogScale(const WaveLook &look, int pixelRange);

    /// A number that orders the values as the wave's radix reads them. It holds the highest 64 bits.
    quint64 Order(const uchar *value) const // inline: a frame asks for millions
    {
        const size_t start = skippedBits / 8;
        const quint32 shift = skippedBits % 8;
        quint64 number = 0;
        for (size_t i = length - 1; i > start; --i)
            number = number << 8 | value[i];
        number = number << (8 - shift) | quint64(value[start] >> shift);

        // Signed values move up by half of the range, so that the lowest becomes 0.
        if (radix == RadixTwosComplement)
            return number ^ signBit;
        if (radix == RadixSigBit)
            return number < signBit ? number + signBit : signBit - (number - signBit);
        return number;
    }
    /// Of such a number. Those outside of the wave's range stand at its ends.
    int Height(quint64 order) const;

private:
    quint32 skippedBits; // of a wider wave
    size_t length;       // of the value, in bytes
    quint64 signBit;     // as the highest of those taken
    quint32 radix;
    quint64 lowest;
    quint64 highest;
    int pixelRange; // 0 for a range of a single value
};
