#pragma once

#include "foundation/complete_table.h"

/// How a condition compares a probe with its values. Projects and appliances keep the numbers, so a new
/// operation goes to the end, before the count.
enum class TriggerOperation {
    Equal,
    NotEqual,
    Greater,
    Less,
    GreaterOrEqual,
    LessOrEqual,
    InRange,
    OutOfRange,
    OperationCount
};

/// What a trigger unit can find out about a probe.
enum class TriggerCheck {
    Fits,    // each bit, and its edge
    AtLeast, // as a number
    AtMost,
    InRange, // from the first value to the second
};

struct TriggerOperationRow {
    TriggerOperation value;
    const char *symbol;
    const char *name; // among what a capture unit offers
    TriggerCheck check;
    bool opposite; // holds when the check fails

    constexpr bool ComparesSizes() const
    {
        switch (check) {
        case TriggerCheck::Fits:
            return false;
        case TriggerCheck::AtLeast:
        case TriggerCheck::AtMost:
        case TriggerCheck::InRange:
            break;
        }
        return true;
    }
    constexpr bool IsRange() const { return check == TriggerCheck::InRange; }
};
inline constexpr TriggerOperationRow triggerOperations[] = {
    {TriggerOperation::Equal, "==", "==", TriggerCheck::Fits, false},
    {TriggerOperation::NotEqual, "!=", "!=", TriggerCheck::Fits, true},
    {TriggerOperation::Greater, " >", ">", TriggerCheck::AtMost, true},
    {TriggerOperation::Less, " <", "<", TriggerCheck::AtLeast, true},
    {TriggerOperation::GreaterOrEqual, ">=", ">=", TriggerCheck::AtLeast, false},
    {TriggerOperation::LessOrEqual, "<=", "<=", TriggerCheck::AtMost, false},
    {TriggerOperation::InRange, "[...]", "in range", TriggerCheck::InRange, false},
    {TriggerOperation::OutOfRange, "![...]", "out of range", TriggerCheck::InRange, true},
};
static_assert(IsComplete(triggerOperations, TriggerOperation::OperationCount),
              "A trigger operation lacks its row.");

constexpr const TriggerOperationRow &RowOf(TriggerOperation operation)
{
    return triggerOperations[size_t(operation)];
}
