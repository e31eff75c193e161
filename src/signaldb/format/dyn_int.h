#pragma once

#include <bit>
#include <cstring>
#include <QByteArray>
#include <QtEndian>

/// The variable-length unsigned integer of every record and block of a signal database.
///
/// A head byte, then whole value bytes, the most significant first. The head's bits 7 to 5 count them; when
/// bit 4 is set, bits 3 to 0 hold one more nibble above them. Values below 2^60 can be stored.
class DynInt
{
public:
    static constexpr quint64 maxValue = (1ULL << 60) - 1;
    static constexpr int maxLength = 8;
    /// Encode() may touch this many bytes, whatever the length of the value.
    static constexpr int encodeRoom = 9;

    /// Writes the value and returns its length in bytes.
    static int Encode(quint64 value, uchar *to)
    {
        const int significantBits = 64 - std::countl_zero(value | 1);
        const int wholeBytes = (significantBits + 3) / 8;
        const auto nibble = uchar((value >> (4 * wholeBytes)) >> (4 * wholeBytes));
        const bool hasNibble = nibble != 0 || wholeBytes == 0;
        to[0] = uchar(wholeBytes << 5 | (hasNibble ? 0x10 | nibble : 0));
        qToBigEndian((value << 8) << (56 - 8 * wholeBytes), to + 1);
        return 1 + wholeBytes;
    }

    static void Append(QByteArray &bytes, quint64 value)
    {
        uchar encoded[encodeRoom];
        bytes.append(reinterpret_cast<const char *>(encoded), Encode(value, encoded));
    }

    /// The bytes that an encoded value takes.
    static int Length(const uchar *from) { return 1 + (from[0] >> 5); }

    /// Reads a value that must fit into so many bytes and lie within the bytes left. Returns the length
    /// consumed, 0 on failure.
    static int Decode(const uchar *from, qsizetype bytesLeft, int widthInBytes, quint64 &value)
    {
        if (bytesLeft < 1)
            return 0;
        const int length = Length(from);
        if (bytesLeft < length)
            return 0;
        quint64 decoded;
        if (bytesLeft >= encodeRoom) {
            decoded = DecodeUnchecked(from);
        } else {
            uchar padded[encodeRoom] = {};
            std::memcpy(padded, from, size_t(length));
            decoded = DecodeUnchecked(padded);
        }
        if (widthInBytes < 8 && decoded >> (8 * widthInBytes) != 0)
            return 0;
        value = decoded;
        return length;
    }

    /// The same for a caller that knows that encodeRoom bytes can be read and that takes any width.
    static quint64 DecodeUnchecked(const uchar *from)
    {
        const int wholeBytes = from[0] >> 5;
        const quint64 low = (qFromBigEndian<quint64>(from + 1) >> 8) >> (56 - 8 * wholeBytes);
        const quint64 nibble = (from[0] & 0x10) ? from[0] & 0x0F : 0;
        return low | nibble << (8 * wholeBytes);
    }
};
