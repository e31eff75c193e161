/*
 * Formats seconds as a clock text whose hours don't wrap: 90000 gives 25:00:00.
 */
#include "foundation/text/time_conversions.h"

QString TimeConversions::SecToHms(qint64 seconds)
{
    return QStringLiteral("%1:%2:%3")
        .arg(seconds / 3600)
        .arg(seconds / 60 % 60, 2, 10, QChar('0'))
        .arg(seconds % 60, 2, 10, QChar('0'));
}
