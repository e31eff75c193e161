#pragma once

#include <gmp.h>
#include <QString>

/// Reads captured samples of any width as numbers.
///
/// A sample of w bits is (w + 7) / 8 bytes, the lowest first, with the bits beyond the width 0. An object
/// keeps its memory from one sample to the next and serves one thread at a time.
class NumberConversions
{
public:
    NumberConversions();
    ~NumberConversions();
    Q_DISABLE_COPY_MOVE(NumberConversions)

    // The sample in decimal.
    void HextoUnsigned(const uchar *bytes, unsigned width, QString &text);
    void HexToTwosComplement(const uchar *bytes, unsigned width, QString &text);
    /// The highest bit is the sign, the others are the magnitude.
    void HexToSignBit(const uchar *bytes, unsigned width, QString &text);

    // The sample as an unsigned number of the same width that grows with the signed value, for drawing it.
    void ShiftTwosComplementToHex(const uchar *bytes, unsigned width, uchar *shifted) const;
    void ShiftSignBitToHex(const uchar *bytes, unsigned width, uchar *shifted) const;

private:
    void ReadWide(const uchar *bytes, unsigned width);
    void WriteWide(QString &text);

    mpz_t value;
    mpz_t power; // of two, at the border between positive and negative
    QByteArray digits;
};
