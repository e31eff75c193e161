#pragma once

#include "waveviewer/display/wave_search.h"

class WavePanel;

/// The commands that set and move the markers of a panel, by hand or to where something happens.
///
/// Columns are those of the wave area.
class MarkerCommands
{
public:
    static constexpr int snapDistance = 10; // in pixels

    /// The panel is borrowed.
    explicit MarkerCommands(WavePanel *panel);

    /// In the middle of the view when no column is given.
    void MarkerAdd(std::optional<int> column);
    void MarkerRemove();
    void MarkerToggleLock();
    /// The nearest marker becomes the current one and comes to the column. When it jumped on to a transition
    /// beside it the answer is true.
    bool MarkerCatch(int column);
    /// Moves the current marker.
    void MarkerMove(int column);

    // Searches that start at the current marker. They move it and bring it into view, or do nothing.
    void FindTransition(bool forward, Edge edge);
    void FindTrigger(bool forward);
    /// The next marker becomes the current one.
    void FindMarker(bool forward);
    void MoveTo(quint64 sample);
    /// Asks for the sample.
    void GoToSample();

    /// Whether markers jump to transitions.
    void ToggleSnapTransition();

private:
    quint64 SampleAt(int column) const;
    bool SnapTransition(int column);

    WavePanel *panel;
};
