#include "debugging/settings/range_text.h"

#include "foundation/settings/app_persistent_settings.h"

static QString Grouped(quint64 number)
{
    QString text = QString::number(number);
    if (text.size() <= 3)
        return text; // the usual case needn't ask the settings
    const QString separator = AppPersistentSettings().value("Settings/DigitGrouping", ",").toString();
    for (qsizetype place = text.size() - 3; place > 0; place -= 3)
        text.insert(place, separator);
    return text;
}

QString RangeText(quint64 first, quint64 last) { return Grouped(first) + "  to  " + Grouped(last); }

QString PossibleInBurstMode(const QList<quint64> &sizes)
{
    QStringList numbers;
    for (const quint64 size : sizes)
        numbers += QString::number(size);
    return numbers.isEmpty() ? QString() : QString("Possible in burst mode: %1.").arg(numbers.join(", "));
}
