#pragma once

#include <QtGlobal>

/// What the simulated design shows to one capture unit: in each clock cycle a row of words of 16 bits.
struct Pattern {
    static constexpr quint32 period = 65536; // in cycles

    quint32 unit = 0;
    quint32 dataGroup = 0;

    quint16 Word(quint64 cycle, quint32 word) const
    {
        return quint16((2 * word + 1) * quint32(cycle) + 3 * unit + 5 * dataGroup);
    }
};
