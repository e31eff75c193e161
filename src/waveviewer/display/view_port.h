#pragma once

#include "waveviewer/display/sample_range.h"

#include <atomic>
#include <mutex>
#include <QPoint>
#include <QSize>

/// Which part of the rows and samples the wave area shows. Commands change it in any thread; the screen
/// follows with the next refresh.
class ViewPort
{
public:
    // What there is to see.
    void SetNrOfSamples(quint64 value);
    /// In pixels, of the wave area and of all rows together.
    void SetSize(const QSize &value);
    void SetSceneHeight(int value);
    /// How many pixels of the screen make one of those above.
    void SetPixelRatio(double value) { pixelRatio = value; }
    double PixelRatio() const { return pixelRatio; }
    quint64 NrOfSamples() const { return Get(nrOfSamples); }
    QSize Size() const { return Get(size); }

    // The samples in view.
    SampleRange Samples() const { return Get(samples); }
    /// Shows the range as far as the database has it.
    void SetSamples(const SampleRange &value);
    /// As many samples as before, from this one on or as near as the database allows.
    void MoveSamplesTo(quint64 first);
    /// By tenths of the view, towards earlier samples when backwards.
    void HScroll(bool backwards, quint32 steps);

    // How far the rows are scrolled down, in pixels.
    int VerticalOffset() const { return Get(verticalOffset); }
    void SetVerticalOffset(int value);
    int MaxVerticalOffset() const;
    /// For other rows, whose height comes next: as soon as there are as many, and no more room for them, than
    /// when they were left.
    void ReturnToOffset(int value);
    /// By a tenth of the view, or by nine tenths.
    void VScroll(bool up, bool page);

    /// Follows the mouse that drags the waves by so many pixels.
    void Pan(const QPoint &delta);

private:
    template <typename T>
    T Get(const T &member) const
    {
        const std::lock_guard lock(mutex);
        return member;
    }
    void MoveSamples(qint64 distance);
    void ScrollTo(int offset);
    void FitOffset();
    int MaxOffset() const;

    std::atomic<double> pixelRatio = 1;
    mutable std::mutex mutex;
    quint64 nrOfSamples = 0;
    QSize size;
    int sceneHeight = 0; // until the rows are known
    SampleRange samples;
    int verticalOffset = 0;
    int wantedOffset = 0; // while the size doesn't allow it
    double panned = 0;    // pixels that didn't make a whole sample yet
};
