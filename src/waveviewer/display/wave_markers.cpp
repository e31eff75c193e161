#include "waveviewer/display/wave_markers.h"

#include <algorithm>

namespace
{

using Marker = WaveMarkers::Marker;

void Select(std::vector<Marker> &markers, const Marker *chosen)
{
    for (Marker &marker : markers)
        marker.current = &marker == chosen;
}

Marker *Current(std::vector<Marker> &markers)
{
    const auto found = std::ranges::find(markers, true, &Marker::current);
    return found == markers.end() ? nullptr : &*found;
}

quint64 Distance(quint64 one, quint64 other) { return std::max(one, other) - std::min(one, other); }

} // namespace

std::vector<Marker> WaveMarkers::Markers() const
{
    const std::lock_guard lock(mutex);
    return markers;
}

std::optional<quint64> WaveMarkers::GetCurrentSample() const
{
    for (const Marker &marker : Markers())
        if (marker.current)
            return marker.sample;
    return {};
}

bool WaveMarkers::AddMarker(quint64 sample)
{
    const std::lock_guard lock(mutex);
    if (markers.size() >= maxMarkers)
        return false;
    markers.push_back({sample});
    Select(markers, &markers.back());
    return true;
}

void WaveMarkers::RemoveCurrentMarker()
{
    const std::lock_guard lock(mutex);
    if (markers.size() < 2)
        return;
    std::erase_if(markers, [](const Marker &marker) { return marker.current; });
    Select(markers, &markers.front());
}

void WaveMarkers::RemoveAllMarkers()
{
    const std::lock_guard lock(mutex);
    markers.clear();
}

void WaveMarkers::MoveCurrentToSample(quint64 sample)
{
    const std::lock_guard lock(mutex);
    if (Marker *current = Current(markers))
        current->sample = sample;
}

void WaveMarkers::MoveCurrentByHand(quint64 sample)
{
    const std::lock_guard lock(mutex);
    if (Marker *current = Current(markers); current && !current->locked)
        current->sample = sample;
}

void WaveMarkers::MoveInside(quint64 nrOfSamples)
{
    const std::lock_guard lock(mutex);
    for (Marker &marker : markers)
        marker.sample = std::min(marker.sample, std::max<quint64>(1, nrOfSamples) - 1);
}

void WaveMarkers::MarkerLock()
{
    const std::lock_guard lock(mutex);
    if (Marker *current = Current(markers))
        current->locked = !current->locked;
}

void WaveMarkers::MakeCurrent(quint64 sample)
{
    const std::lock_guard lock(mutex);
    const auto nearest = std::ranges::min_element(
        markers, {}, [sample](const Marker &marker) { return Distance(marker.sample, sample); });
    if (nearest != markers.end())
        Select(markers, &*nearest);
}

void WaveMarkers::SelectMarker(size_t index)
{
    const std::lock_guard lock(mutex);
    if (index < markers.size())
        Select(markers, &markers[index]);
}

bool WaveMarkers::SelectNext(bool forward)
{
    const std::lock_guard lock(mutex);
    const Marker *current = Current(markers);
    const Marker *next = nullptr; // the one nearest to the current one
    for (const Marker &marker : markers) {
        const bool behind = forward ? marker.sample > current->sample : marker.sample < current->sample;
        if (behind &&
            (!next || Distance(marker.sample, current->sample) < Distance(next->sample, current->sample)))
            next = &marker;
    }
    if (next)
        Select(markers, next);
    return next;
}
