#pragma once

#include <QLatin1StringView>
#include <QString>

/// Converts the text of a trigger value from one notation to another, for a probe of a given width.
///
/// The notations are "bin", "dec" (unsigned), "sdec" (two's complement) and "hex", upper case. Binary and
/// hexadecimal texts may hold the symbols X (don't care), R (rising edge), F (falling edge), B and N; in a
/// hexadecimal text F and B are digits. Output and input may be the same string.
class UnitConv
{
public:
    /// What the operations return.
    enum Result {
        Converted = 0,
        InvalidText = -1,
        TooWide = -2,    // more than 64 bits
        NoHexDigit = -3, // four binary characters that no hexadecimal character stands for
    };

    // The characters that a text may hold.
    static constexpr QLatin1StringView decDigits{"0123456789"};
    static constexpr QLatin1StringView signedDecDigits{"-0123456789"};
    static constexpr QLatin1StringView hexDigits{"0123456789ABCDEF"};
    static constexpr QLatin1StringView hexSymbols{"0123456789ABCDEFXRFBN"};
    static constexpr QLatin1StringView binDigits{"01"};
    static constexpr QLatin1StringView binSymbols{"01XRFBN"};

    // From decimal. A text with a character that doesn't belong there is refused, the output left alone.
    // The bit count tells how many bits the value needs, which may be more than the width.
    int DecToSigDec(const QString &in, QString &out, int width) const;
    int DecToBin(const QString &in, QString &out, int width, int *bitCount = nullptr) const;
    int DecToHex(const QString &in, QString &out, int width) const;
    int SigDecToDec(const QString &in, QString &out, int width) const;
    int SigDecToBin(const QString &in, QString &out, int width, int *bitCount = nullptr) const;
    int SigDecToHex(const QString &in, QString &out, int width) const;

    // To decimal. A text with symbols has no number and counts as "0".
    int HexToDec(const QString &in, QString &out, int width) const;
    int HexToSigDec(const QString &in, QString &out, int width) const;
    int BinToDec(const QString &in, QString &out, int width) const;
    int BinToSigDec(const QString &in, QString &out, int width) const;

    // Between binary and hexadecimal, digit by digit, so at any width.
    int HexToBin(const QString &in, QString &out, int width, int *bitCount = nullptr) const;
    /// With NoHexDigit the output is the input: the value can only be shown in binary.
    int BinToHex(const QString &in, QString &out, int width) const;

    /// The four characters of a hexadecimal one; empty for any other text.
    QString HexNibbleToBin(const QString &digit) const;
    /// The hexadecimal character of one to four binary ones. Empty, and the error NoHexDigit, when there is
    /// none.
    QString BinNibbleToHex(const QString &group, int *error = nullptr) const;
};
