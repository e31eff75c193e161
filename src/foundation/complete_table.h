#pragma once

#include <cstddef>
#include <QStringList>

// A row needs all its columns. And where something is done for each value of an enumeration, a switch without
// a default has to name a new one, too.
#pragma GCC diagnostic error "-Wmissing-field-initializers"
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

/// The texts of one column.
template <class Row, size_t count>
QStringList ColumnOf(const Row (&rows)[count], const char *Row::*column)
{
    QStringList texts;
    for (const Row &row : rows)
        texts += row.*column;
    return texts;
}
