#include "waveviewer/display/wave_panel.h"

#include "waveviewer/display/wave_label_view.h"
#include "waveviewer/display/wave_view.h"

#include <algorithm>
#include <QCursor>

namespace
{

constexpr size_t longestHistory = 16;

} // namespace

void WavePanel::GetVisibleSamples(quint64 &first, quint64 &last) const
{
    const SampleRange samples = viewPort.Samples();
    first = samples.first;
    last = samples.last;
}

void WavePanel::Zoom(quint64 first, quint64 last)
{
    viewPort.SetSamples({first, last});
    SamplesChanged();
}

void WavePanel::SamplesChanged()
{
    const SampleRange samples = viewPort.Samples();
    wavesCfg.setFirstSample(samples.first);
    wavesCfg.setLastSample(samples.last);
    wavesCfg.StoreCfg(false);
    Refresh(RefreshZoom);
}

void WavePanel::ZoomIn()
{
    const SampleRange samples = viewPort.Samples();
    if (samples.Span() < 4)
        return; // a half of it would be widened to both sides, and the view creep away
    StoreZoomPosition();
    int column = 0;
    RunInGuiThread([&] { column = waveView->Canvas()->mapFromGlobal(QCursor::pos()).x(); });
    const quint64 center = samples.Nearest(column, viewPort.Size().width());
    Zoom(center - (center - samples.first) / 2, center + (samples.last - center) / 2);
}

void WavePanel::ZoomOut()
{
    const SampleRange samples = viewPort.Samples();
    const quint64 nrOfSamples = viewPort.NrOfSamples();
    if (nrOfSamples == 0)
        return;
    StoreZoomPosition();
    const quint64 more = std::max<quint64>(1, samples.Span() / 2);
    Zoom(samples.first - std::min(more, samples.first),
         samples.last + std::min(more, nrOfSamples - 1 - samples.last));
}

void WavePanel::ZoomFull()
{
    StoreZoomPosition();
    Zoom(0, viewPort.NrOfSamples());
}

void WavePanel::StoreZoomPosition()
{
    const std::lock_guard lock(historyMutex);
    const SampleRange samples = viewPort.Samples();
    if (zoomHistory.empty() || zoomHistory.back() != samples)
        zoomHistory.push_back(samples);
    if (zoomHistory.size() > longestHistory)
        zoomHistory.pop_front();
}

void WavePanel::ZoomLast()
{
    SampleRange samples;
    {
        const std::lock_guard lock(historyMutex);
        if (zoomHistory.empty())
            return;
        samples = zoomHistory.back();
        zoomHistory.pop_back();
    }
    Zoom(samples.first, samples.last);
}

void WavePanel::CenterOnSample(quint64 sample)
{
    const SampleRange samples = viewPort.Samples();
    if (samples.Contains(sample))
        return;
    viewPort.MoveSamplesTo(sample - std::min(sample, samples.Span() / 2));
    SamplesChanged();
}

void WavePanel::CenterOnActiveMarker()
{
    if (const std::optional<quint64> sample = markers.GetCurrentSample())
        CenterOnSample(*sample);
}

void WavePanel::HScroll(bool backwards, quint32 steps)
{
    viewPort.HScroll(backwards, steps);
    SamplesChanged();
}

void WavePanel::VScroll(bool up, bool page)
{
    viewPort.VScroll(up, page);
    Refresh(RefreshVerticalScroll);
}

void WavePanel::VerticalScroll(int offset)
{
    viewPort.SetVerticalOffset(offset);
    Refresh(RefreshVerticalScroll);
}

void WavePanel::Pan(const QPoint &delta)
{
    const SampleRange before = viewPort.Samples();
    viewPort.Pan(delta);
    if (viewPort.Samples() != before)
        SamplesChanged();
    else
        Refresh(RefreshVerticalScroll);
}

void WavePanel::MakeVisible(const CfgObject *object)
{
    painter.MeasureRows(viewPort); // it may have come into the list just now
    const int top = int(object->getVerticalOffset());
    const int bottom = top + int(object->getHeight());
    const int offset = viewPort.VerticalOffset();
    if (top < offset || bottom > offset + viewPort.Size().height())
        VerticalScroll(top);
}

CfgObject *WavePanel::FindCfgObjectFromMousePos(const QPoint &position) const
{
    const int y = position.y() + viewPort.VerticalOffset();
    const QList<CfgObject *> objects = wavesCfg.Objects();
    const auto behind = std::ranges::partition_point(
        objects, [y](const CfgObject *object) { return int(object->getVerticalOffset()) <= y; });
    if (y < 0 || behind == objects.begin())
        return nullptr;
    CfgObject *object = *std::prev(behind);
    return y < int(object->getVerticalOffset() + object->getHeight()) ? object : nullptr;
}

CfgObject *WavePanel::ExpanderAt(const QPoint &position) const
{
    CfgObject *object = FindCfgObjectFromMousePos(position);
    const auto *wave = AsWave(object);
    const bool expandable =
        object && (object->getObjectType() == CfgObject::Group || (wave && wave->getWidthInBits() > 1));
    const int textStart = expandable ? (object->getIndentLevel() + 1) * LabelRow::indentWidth : 0;
    return position.x() + nameView->HorizontalOffset() < textStart ? object : nullptr;
}

void WavePanel::TimeUnit(const QString &unit)
{
    if (unit.isEmpty())
        return;
    wavesCfg.setViewerUnit(unit);
    wavesCfg.StoreCfg(false);
    Refresh(RefreshTimeUnit);
}
