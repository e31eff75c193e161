#include "zpserver/capture/capture_limits.h"

#include <algorithm>

CaptureLimits::CaptureLimits(quint32 memoryInMiB, quint32 sampleWidth, quint32 fifoDepth)
    : rows((quint64(memoryInMiB) << 20) / std::max<quint64>(2 * ((quint64(sampleWidth) + 15) / 16), 2))
{
    while (2 * burstSizes.last() <= std::min<quint64>(fifoDepth, rows))
        burstSizes.append(2 * burstSizes.last());
}

CaptureLimits::Counts CaptureLimits::Nearest(const Counts &asked, bool streaming) const
{
    const quint64 wanted = std::clamp(asked.samplesPerCapture, smallestSize, rows);
    const auto distance = [&](quint64 size) { return size > wanted ? size - wanted : wanted - size; };
    const quint64 size = streaming ? wanted : std::ranges::min(burstSizes, {}, distance);
    return {size, std::clamp<quint64>(asked.nrOfCaptures, 1, rows / size),
            std::min(asked.triggerPosition, size - 1)};
}
