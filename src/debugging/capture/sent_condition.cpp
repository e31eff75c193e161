#include "debugging/capture/sent_condition.h"

#include "config/captureunits/cfg_db_data_group.h"

#include <QRegularExpression>

using enum TriggerOperation;

/// None for a value with letters.
static std::optional<quint64> NumberOf(const QString &bits)
{
    if (bits.isEmpty() || bits.count('0') + bits.count('1') != bits.size())
        return {};
    return bits.toULongLong(nullptr, 2);
}

SentCondition::SentCondition(const CfgDBEquationSignal &condition)
    : probe(condition.Ruvir().get()), operation(condition.Operation()), value1(condition.Value1Binary()),
      value2(condition.Value2Binary())
{
    const std::optional<quint64> first = NumberOf(value1);
    const std::optional<quint64> second = IsRange() ? NumberOf(value2) : first;
    const bool hasSign = probe->Width() > 1 && (RowOf(condition.Value1Radix()).hasSign ||
                                                (IsRange() && RowOf(condition.Value2Radix()).hasSign));
    if (hasSign && first && second)
        DropSign(*first, *second);
}

void SentCondition::DropSign(quint64 first, quint64 second)
{
    const quint64 sign = quint64(1) << (probe->Width() - 1);
    const quint64 highest = sign | (sign - 1);
    const TriggerOperationRow &row = RowOf(operation);

    // It holds from low to high, or for all others. With the sign turned round, the lowest value is 0.
    bool others = row.opposite;
    quint64 low = first ^ sign;
    quint64 high = second ^ sign;
    switch (row.check) {
    case TriggerCheck::Fits:
        return; // whatever the bits mean
    case TriggerCheck::AtLeast:
        high = highest;
        break;
    case TriggerCheck::AtMost:
        low = 0;
        break;
    case TriggerCheck::InRange:
        break;
    }
    bool none = low > high;

    // For the probe the negative values follow the positive ones. What goes round its end is all but a range.
    low ^= sign;
    high ^= sign;
    if (!none && low > high) {
        none = high + 1 == low;
        others = !others;
        std::tie(low, high) = std::pair(high + 1, low - 1);
    }

    const auto set = [&](TriggerOperation newOperation, quint64 newValue1) {
        operation = newOperation;
        value1 = QString::number(newValue1, 2).rightJustified(probe->Width(), '0');
    };
    if (none) {
        set(others ? GreaterOrEqual : Less, 0);
    } else if (low == 0) {
        set(others ? GreaterOrEqual : LessOrEqual, others ? high + 1 : high);
    } else if (high == highest) {
        set(others ? LessOrEqual : GreaterOrEqual, others ? low - 1 : low);
    } else {
        set(others ? OutOfRange : InRange, high);
        value2 = std::exchange(value1, {});
        set(operation, low);
    }
}

bool SentCondition::CanBe(bool result) const
{
    // In a comparison the letters count as 0.
    static const QRegularExpression letters("[^01]");
    const QString first = QString(value1).replace(letters, "0");
    const QString second = QString(value2).replace(letters, "0");
    const bool succeeds = result != RowOf(operation).opposite;
    switch (RowOf(operation).check) {
    case TriggerCheck::Fits:
        return succeeds || value1.count('X') < value1.size();
    case TriggerCheck::AtLeast:
        return succeeds || first.contains('1');
    case TriggerCheck::AtMost:
        return succeeds || first.contains('0');
    case TriggerCheck::InRange:
        break;
    }
    return succeeds ? first <= second : first.contains('1') || second.contains('0');
}

QList<SentCondition> SentConditions(const CfgDBAndOrEquation &equation, const CfgDBDataGroup &group)
{
    QList<SentCondition> conditions;
    int offset = 0;
    for (const CfgDBCaptureUnitSignal *signal : group.TriggerProbes()) {
        if (const CfgDBEquationSignal *condition = equation.Signal(*signal->Ruvir());
            condition && condition->Enable()) {
            conditions.emplaceBack(*condition);
            conditions.last().offset = offset;
        }
        offset += signal->Ruvir()->Width();
    }
    return conditions;
}

QString ClashingRanges(const CfgDBTriggerEquation &equation, const CfgDBDataGroup &group)
{
    QStringList names;
    bool asTyped = true;
    for (const CfgDBAndOrEquation *part : {equation.AndEquation(), equation.OrEquation()}) {
        for (const SentCondition &condition : SentConditions(*part, group)) {
            if (!condition.IsRange())
                continue;
            names += condition.probe->Name();
            asTyped = asTyped && part->Signal(*condition.probe)->IsRange();
        }
    }
    return names.size() > 1 && !asTyped ? names.join(", ") : QString();
}
