#pragma once

#include <QString>

// Frequencies and line rates are unsigned hertz everywhere. These functions lead there from the GHz and MHz
// of people and files, and back. Texts have a "." in every language and no unit; an unreadable text is 0 Hz.

/// The digits of a decimal text as one number, and how many of them stand behind the point: "10.3125" is
/// 103125 with 4 decimals.
quint64 RealStrToUint(const QString &text, quint64 &decimals);

// Exact, without a detour through floating point. What lies below one hertz is cut off.
quint64 GHzStr2HzUInt(const QString &gigahertz);
quint64 MHzStr2HzUInt(const QString &megahertz);
quint64 GHzReal2HzUInt(double gigahertz);

double MHzStr2HzReal(const QString &megahertz);
double HzUInt2GHzReal(quint64 hertz);
double HzUInt2MHzReal(quint64 hertz);

// At most 12 significant digits.
QString HzUInt2GHzStr(quint64 hertz);
QString HzUInt2MHzStr(quint64 hertz);
QString HzReal2MHzStr(double hertz);
QString HzReal2HzStr(double hertz);
QString GHzReal2GHzStr(double gigahertz);
QString MHzReal2MHzStr(double megahertz);
