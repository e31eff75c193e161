#pragma once

#include "foundation/results/zem_res.h"

#include <QStringList>

/// The codes of a result's entries, as in "80020007 90010001"; empty for a plain success.
inline QString CodesOf(const ZemRes &result)
{
    QStringList codes;
    for (qsizetype index = 0; index < result.ErrCount(); ++index)
        codes.append(QString::number(quint32(result.ErrAt(index).getErr()), 16));
    return codes.join(' ');
}
