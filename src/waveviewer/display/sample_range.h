#pragma once

#include <algorithm>
#include <QtGlobal>

/// The samples in view, the last one included, and the pixel columns that they take. Each has its share of
/// the width.
///
/// Waves, rulers and markers all ask here, so what happens at one sample stands in one column.
struct SampleRange {
    quint64 first = 0;
    quint64 last = 0;

    bool operator==(const SampleRange &) const = default;

    quint64 Span() const { return last - first; }
    quint64 Count() const { return last - first + 1; }
    bool Contains(quint64 sample) const { return first <= sample && sample <= last; }

    /// Where a sample begins in a view of this width; 0 for those before the range, the width itself for
    /// those behind it.
    int Column(quint64 sample, int width) const
    {
        if (sample <= first)
            return 0;
        return sample > last ? width : int(Product(sample - first, quint64(width)) / Count());
    }
    /// The first sample that stands in the column or behind it.
    quint64 StartOf(int column, int width) const
    {
        return first + quint64((Product(quint64(column), Count()) + quint64(width) - 1) / quint64(width));
    }
    /// The sample that begins nearest to the left edge of a column, inside the range.
    quint64 Nearest(int column, int width) const
    {
        if (column < 0 || width <= 0)
            return first;
        if (column >= width)
            return last;
        const Wide distance = (Product(quint64(column), Count()) + quint64(width) / 2) / quint64(width);
        return first + std::min(quint64(distance), Span());
    }

    /// The range, turned round if need be, inside a database of so many samples: at least three samples wide
    /// where there are three.
    SampleRange Within(quint64 nrOfSamples) const
    {
        if (nrOfSamples == 0)
            return {};
        const quint64 end = nrOfSamples - 1;
        SampleRange range = {std::min({first, last, end}), std::min(std::max(first, last), end)};
        while (range.Span() < std::min<quint64>(2, end)) {
            if (range.last < end)
                ++range.last;
            if (range.first > 0)
                --range.first;
        }
        return range;
    }

private:
    __extension__ using Wide = unsigned __int128; // ten billion samples times a width don't fit into 64 bits
    static Wide Product(quint64 one, quint64 other) { return Wide(one) * other; }
};
