#include "signaldb/mem_to_str.h"

#include "foundation/text/wide_number.h"

namespace
{
/// Digits of so many bits each, the highest first.
QString Digits(const uchar *bytes, quint32 count, quint32 bitsPerDigit)
{
    const quint32 digitsPerByte = 8 / bitsPerDigit;
    const int mask = (1 << bitsPerDigit) - 1;
    QString text(qsizetype(count), Qt::Uninitialized);
    for (quint32 digit = 0; digit < count; ++digit) {
        const int value = bytes[digit / digitsPerByte] >> (digit % digitsPerByte * bitsPerDigit) & mask;
        text[qsizetype(count - 1 - digit)] = QLatin1Char("0123456789ABCDEF"[value]);
    }
    return text;
}

/// Keeps its memory between values.
NumberConversions &Converter()
{
    thread_local NumberConversions converter;
    return converter;
}
} // namespace

QString MemToStr::Hex(const uchar *bytes, quint32 widthInBits)
{
    return Digits(bytes, (widthInBits + 3) / 4, 4);
}

QString MemToStr::Bin(const uchar *bytes, quint32 widthInBits) { return Digits(bytes, widthInBits, 1); }

QString MemToStr::Unsigned(const uchar *bytes, quint32 widthInBits)
{
    QString text;
    Converter().HextoUnsigned(bytes, widthInBits, text);
    return text;
}

QString MemToStr::TwosComplement(const uchar *bytes, quint32 widthInBits)
{
    QString text;
    Converter().HexToTwosComplement(bytes, widthInBits, text);
    return text;
}

QString MemToStr::SigBit(const uchar *bytes, quint32 widthInBits)
{
    QString text;
    Converter().HexToSignBit(bytes, widthInBits, text);
    return text;
}

QString MemToStr::ToStr(const uchar *bytes, quint32 widthInBits, ValueRadix radix)
{
    if (!bytes)
        return {};
    switch (radix) {
    case RadixBin:
        return Bin(bytes, widthInBits);
    case RadixHex:
        return Hex(bytes, widthInBits);
    case RadixUnsigned:
        return Unsigned(bytes, widthInBits);
    case RadixTwosComplement:
        return TwosComplement(bytes, widthInBits);
    case RadixSigBit:
        return SigBit(bytes, widthInBits);
    }
    return {};
}
