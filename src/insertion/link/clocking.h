#pragma once

#include "foundation/results/zem_res.h"

#include <QList>

/// The table of reference clocks, their line rates, and the divisions of the downstream link.
class Clocking
{
public:
    /// "clocking.cfg" beside the settings or the program where there is one, else the built-in table.
    static QString DefaultFile();
    /// After a failure the table is empty.
    ZemRes Init(const QString &path = DefaultFile());

    /// In MHz, from the lowest up.
    QList<double> refClocks() const;
    /// In Gb/s, from the highest down. The maximum is in bits per second.
    QList<double> lineRates(double megahertz, quint64 maximum) const;
    /// From the lowest up.
    QList<qint8> downDiv(double gigabits) const;

    /// A project holds whole bits per second, while some rates of the table end in half a bit.
    static quint64 WholeBits(double gigabits);

private:
    struct ClkLineRates {
        QList<double> gbps;
        QList<qint8> downDiv;
    };
    struct ClkFreqs {
        QList<double> freqs;
        QList<ClkLineRates> rates;
    };

    QList<ClkFreqs> groups;
};
