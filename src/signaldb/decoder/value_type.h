#pragma once

#include <QtGlobal>

/// Which facet of a summarised value is shown. A stored value answers every one of them with itself.
enum ValueType : quint32 {
    ValueCurrent = 0,
    ValueFirst = 1,
    ValueLast = 2,
    ValueToggle = 3,
    ValueMin = 4,
    ValueMax = 5,
};

enum ValueRadix : quint32 {
    RadixBin = 1,
    RadixHex = 2,
    RadixUnsigned = 3,
    RadixTwosComplement = 4,
    RadixSigBit = 5,
};
/// Whether a radix has negative numbers.
inline bool IsSigned(quint32 radix) { return radix == RadixTwosComplement || radix == RadixSigBit; }
