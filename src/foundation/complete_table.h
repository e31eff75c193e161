#pragma once

#include <cstddef>

// Where something is done for each value of an enumeration, a switch without a default has to name a new one,
// too.
#pragma GCC diagnostic error "-Wswitch"

/// Whether each value has its row, in the order of the enumeration.
template <class Row, size_t count>
constexpr bool IsComplete(const Row (&rows)[count], decltype(Row::value) valueCount)
{
    for (size_t i = 0; i < count; ++i)
        if (size_t(rows[i].value) != i)
            return false;
    return count == size_t(valueCount);
}
