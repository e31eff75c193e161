#include "waveviewer/exchange/ex_range.h"

#include <algorithm>
#include <limits>
#include <QStringList>

namespace
{

ExRange ReadRange(const QString &text)
{
    if (!text.contains('-'))
        return ExRange(text.toLongLong());
    const QStringList ends = text.split('-');
    const auto [start, stop] = std::minmax({ends[0].toLongLong(), ends[1].toLongLong()});
    return ExRange(start, stop);
}

/// The first sample of a capture, the captures being counted from 0.
qint64 StartOfCapture(qint64 capture, qint64 width)
{
    qint64 sample = 0;
    if (qMulOverflow(capture, width, &sample))
        return capture < 0 ? std::numeric_limits<qint64>::min() : std::numeric_limits<qint64>::max();
    return sample;
}

/// Cuts off what earlier ranges hold already.
QList<ExRange> WithoutOverlaps(const QList<ExRange> &sorted)
{
    QList<ExRange> result;
    for (const ExRange &range : sorted) {
        if (result.isEmpty() || range.getStart() > result.last().Last())
            result.append(range);
        else if (range.Last() > result.last().Last())
            result.append(ExRange(result.last().Last() + 1, range.Last()));
    }
    return result;
}

} // namespace

void ExRangeParser::setRange(const QString &text)
{
    ranges.clear();
    for (const QString &part : text.split(',')) {
        const ExRange range = ReadRange(part);
        ranges.append(captureWidth == -1 ? range
                                         : ExRange(StartOfCapture(range.getStart() - 1, captureWidth),
                                                   StartOfCapture(range.Last(), captureWidth) - 1));
    }
    std::ranges::stable_sort(ranges, {}, &ExRange::getStart);
    ranges = WithoutOverlaps(ranges);
}
