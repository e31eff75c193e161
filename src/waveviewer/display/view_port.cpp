#include "waveviewer/display/view_port.h"

void ViewPort::SetNrOfSamples(quint64 value)
{
    const std::lock_guard lock(mutex);
    nrOfSamples = value;
    samples = samples.Within(nrOfSamples);
}

void ViewPort::SetSize(const QSize &value)
{
    const std::lock_guard lock(mutex);
    size = value;
    FitOffset();
}

void ViewPort::SetSceneHeight(int value)
{
    const std::lock_guard lock(mutex);
    const int former = std::exchange(sceneHeight, value);
    if (former == 0 || former == value)
        FitOffset();
    else
        ScrollTo(verticalOffset); // a row that unfolds later leaves the others where the user sees them
}

void ViewPort::SetSamples(const SampleRange &value)
{
    const std::lock_guard lock(mutex);
    samples = value.Within(nrOfSamples);
    panned = 0;
}

void ViewPort::MoveSamplesTo(quint64 first)
{
    const std::lock_guard lock(mutex);
    MoveSamples(qint64(first) - qint64(samples.first));
}

void ViewPort::HScroll(bool backwards, quint32 steps)
{
    const std::lock_guard lock(mutex);
    const auto step = qint64(std::max<quint64>(1, (samples.Span() + 1) / 10)) * steps;
    MoveSamples(backwards ? -step : step);
}

void ViewPort::MoveSamples(qint64 distance)
{
    if (nrOfSamples == 0)
        return;
    const auto first = qint64(samples.first);
    const qint64 moved = std::clamp(first + distance, qint64(0), qint64(nrOfSamples - 1 - samples.Span()));
    samples = {quint64(moved), quint64(moved) + samples.Span()};
}

void ViewPort::SetVerticalOffset(int value)
{
    const std::lock_guard lock(mutex);
    ScrollTo(value);
}

int ViewPort::MaxVerticalOffset() const
{
    const std::lock_guard lock(mutex);
    return MaxOffset();
}

int ViewPort::MaxOffset() const { return std::max(0, sceneHeight - size.height()); }

void ViewPort::ScrollTo(int offset) { verticalOffset = wantedOffset = std::clamp(offset, 0, MaxOffset()); }

void ViewPort::FitOffset() { verticalOffset = std::clamp(wantedOffset, 0, MaxOffset()); }

void ViewPort::ReturnToOffset(int value)
{
    const std::lock_guard lock(mutex);
    wantedOffset = value;
    sceneHeight = 0;
}

void ViewPort::VScroll(bool up, bool page)
{
    const std::lock_guard lock(mutex);
    const int step = size.height() * (page ? 9 : 1) / 10;
    ScrollTo(up ? verticalOffset - step : verticalOffset + step);
}

void ViewPort::Pan(const QPoint &delta)
{
    const std::lock_guard lock(mutex);
    ScrollTo(verticalOffset - delta.y());
    if (size.width() <= 0)
        return;
    panned += delta.x();
    const double pixelsPerSample = size.width() / double(samples.Count());
    const auto distance = qint64(panned / pixelsPerSample);
    MoveSamples(-distance);
    panned -= double(distance) * pixelsPerSample;
}
