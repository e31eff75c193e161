#pragma once

#include <QString>

/// The name with the first number behind it that nobody has: count_2, and count_2[7..0] for a bus.
QString FreeName(const QString &name, auto isTaken)
{
    const qsizetype end = name.endsWith(']') ? name.lastIndexOf('[') : name.size();
    for (int number = 2;; ++number) {
        const QString numbered = QString(name).insert(end, '_' + QString::number(number));
        if (!isTaken(numbered))
            return numbered;
    }
}
