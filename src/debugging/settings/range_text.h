#pragma once

#include <QList>
#include <QString>

/// "1  to  1,048,576", with the separator that the user's settings name.
QString RangeText(quint64 first, quint64 last);
/// For a script that has asked for another number of samples. Empty without sizes.
QString PossibleInBurstMode(const QList<quint64> &sizes);
