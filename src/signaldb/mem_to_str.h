#pragma once

#include "signaldb/decoder/value_type.h"

#include <QString>

/// Writes a value as text: the given bytes, least significant first, hold a number of so many bits.
namespace MemToStr
{
QString Hex(const uchar *bytes, quint32 widthInBits); // as many digits as the width takes
QString Bin(const uchar *bytes, quint32 widthInBits);
QString Unsigned(const uchar *bytes, quint32 widthInBits);
QString TwosComplement(const uchar *bytes, quint32 widthInBits);
QString SigBit(const uchar *bytes, quint32 widthInBits); // the highest bit is the sign

/// Empty without bytes, and for an unknown radix.
QString ToStr(const uchar *bytes, quint32 widthInBits, ValueRadix radix);
} // namespace MemToStr
