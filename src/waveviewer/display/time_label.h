#pragma once

#include <QString>

/// Writes sample numbers and distances as times in the unit that the user reads.
class TimeLabel
{
public:
    /// Plain numbers.
    TimeLabel() = default;
    /// From the unit in which the database counts its samples to the one that the user reads: as, fs, ps, ns,
    /// us, ms or s.
    TimeLabel(const QString &sdfUnit, const QString &viewerUnit);

    /// Such as "-1.500 ns".
    QString StringFromValue(qint64 value) const;
    /// The same for the ticks of rulers, where 0 stands without decimals.
    QString TickText(qint64 value) const;

    QString Unit() const { return unit; }

private:
    quint64 divider = 1;
    quint64 multiplier = 1;
    QString unit;
};
