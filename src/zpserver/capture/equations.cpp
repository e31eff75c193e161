#include "zpserver/capture/equations.h"

#include <compare>

namespace
{

/// What a value says about one word of the row: for each of its characters, the bits that have it.
struct WordMasks {
    quint32 word = 0;
    quint16 all = 0;
    quint16 low = 0;     // 0 and F
    quint16 high = 0;    // 1 and R
    quint16 changed = 0; // R, F and B
    quint16 steady = 0;  // N
    quint16 number = 0;  // 1
};
using ValueMasks = std::vector<WordMasks>; // the highest word first

ValueMasks MasksOf(const QByteArray &value, quint32 offset)
{
    ValueMasks masks;
    quint32 place = offset + quint32(value.size());
    for (const char wanted : value) {
        --place;
        if (masks.empty() || masks.back().word != place / 16)
            masks.push_back({place / 16});
        const auto bitIf = [&](std::string_view characters) {
            return quint16((characters.find(wanted) != std::string_view::npos) << place % 16);
        };
        WordMasks &word = masks.back();
        word.all |= bitIf("01XRFBN");
        word.low |= bitIf("0F");
        word.high |= bitIf("1R");
        word.changed |= bitIf("RFB");
        word.steady |= bitIf("N");
        word.number |= bitIf("1");
    }
    return masks;
}

bool Fits(const ValueMasks &value, const Pattern &pattern, quint64 cycle)
{
    for (const WordMasks &masks : value) {
        const quint16 now = pattern.Word(cycle, masks.word);
        const quint16 changes = now ^ pattern.Word(cycle - 1, masks.word);
        if ((now & masks.low) | (~now & masks.high) | (~changes & masks.changed) | (changes & masks.steady))
            return false;
    }
    return true;
}

/// The row's number against the value's.
std::strong_ordering Compare(const ValueMasks &value, const Pattern &pattern, quint64 cycle)
{
    for (const WordMasks &masks : value)
        if (const int bits = pattern.Word(cycle, masks.word) & masks.all; bits != masks.number)
            return bits <=> int(masks.number);
    return std::strong_ordering::equal;
}

Truth TruthOf(const Condition &condition, const Pattern &pattern)
{
    const ValueMasks first = MasksOf(condition.value1, condition.offset);
    const ValueMasks second = MasksOf(condition.value2, condition.offset);
    const TriggerOperationRow &row = RowOf(condition.operation);
    const auto passes = [&](quint64 cycle) {
        switch (row.check) {
        case TriggerCheck::Fits:
            return Fits(first, pattern, cycle);
        case TriggerCheck::AtLeast:
            return Compare(first, pattern, cycle) >= 0;
        case TriggerCheck::AtMost:
            return Compare(first, pattern, cycle) <= 0;
        case TriggerCheck::InRange:
            break;
        }
        return Compare(first, pattern, cycle) >= 0 && Compare(second, pattern, cycle) <= 0;
    };
    Truth truth;
    for (quint32 cycle = 0; cycle < Pattern::period; ++cycle)
        truth[cycle] = passes(cycle) != row.opposite;
    return truth;
}

Truth InvertedIf(bool inverted, const Truth &truth) { return inverted ? ~truth : truth; }

Truth TruthOf(const Equation &equation, const Pattern &pattern, const CaptureDocuments *others,
              bool withoutParts);

/// Without documents of other units, their conditions are left out.
Truth TruthOf(const EquationPart &part, bool isAnd, const Pattern &pattern, const CaptureDocuments *others)
{
    Truth truth = InvertedIf(isAnd, Truth());
    const auto add = [&](const Truth &one) { truth = isAnd ? truth & one : truth | one; };
    for (const Condition &condition : part.conditions)
        add(TruthOf(condition, pattern));
    for (quint32 unit = 0; others && unit < 64; ++unit) {
        if (!(part.otherUnits >> unit & 1))
            continue;
        const auto other = others->find(unit);
        add(InvertedIf(part.invertedUnits >> unit & 1,
                       other == others->end()
                           ? Truth()
                           : TruthOf(other->second.trigger, other->second.pattern, nullptr, false)));
    }
    return InvertedIf(part.inverted, truth);
}

Truth TruthOf(const Equation &equation, const Pattern &pattern, const CaptureDocuments *others,
              bool withoutParts)
{
    if (!equation.andPart.enabled && !equation.orPart.enabled)
        return InvertedIf(withoutParts, Truth());
    // A part that is off stands in as what leaves the other as it is.
    const Truth neutral = InvertedIf(equation.combineWithAnd, Truth());
    const Truth all = equation.andPart.enabled ? TruthOf(equation.andPart, true, pattern, others) : neutral;
    const Truth any = equation.orPart.enabled ? TruthOf(equation.orPart, false, pattern, others) : neutral;
    return InvertedIf(equation.inverted, equation.combineWithAnd ? all & any : all | any);
}

} // namespace

EquationResults Evaluate(const CaptureDocuments &documents, quint32 unit)
{
    const CaptureDocument &own = documents.at(unit);
    EquationResults results;
    results.qualification =
        own.storageQualification ? TruthOf(own.qualification, own.pattern, &documents, true) : ~Truth();
    results.trigger = TruthOf(own.trigger, own.pattern, &documents, false);
    if (own.trigger.maskWithQualification)
        results.trigger &= results.qualification;
    return results;
}
