#include "debugging/settings/number_field.h"

#include <QRegularExpression>

/// Digits may be grouped, as in the ranges beside the fields.
std::optional<quint64> NumberField::TypedValue() const
{
    static const QRegularExpression number("\\A\\d{1,3}([,.]?\\d{3})*\\z");
    static const QRegularExpression separators("[,.]");
    QString typed = text().remove(' ');
    if (typed.isEmpty())
        return 0;
    if (!number.match(typed).hasMatch())
        return {};
    bool fits = false;
    const quint64 count = typed.remove(separators).toULongLong(&fits);
    return fits ? std::optional(count) : std::nullopt;
}
