#pragma once

#include <mutex>
#include <optional>
#include <QtGlobal>
#include <vector>

/// The markers of a panel: at most 16, one of them the current one. Values are read and searches start there.
///
/// Any thread may ask and change them. Who draws them takes a copy.
class WaveMarkers
{
public:
    static constexpr size_t maxMarkers = 16;

    struct Marker {
        quint64 sample = 0;
        bool locked = false; // against the mouse
        bool current = false;
    };

    /// In the order in which they were added.
    std::vector<Marker> Markers() const;
    /// Nothing without a marker.
    std::optional<quint64> GetCurrentSample() const;

    /// The new one becomes the current one. False when there are too many.
    bool AddMarker(quint64 sample);
    /// The first one follows as current one. The last marker stays.
    void RemoveCurrentMarker();
    void RemoveAllMarkers();

    /// Also when it is locked.
    void MoveCurrentToSample(quint64 sample);
    /// A locked one stays.
    void MoveCurrentByHand(quint64 sample);
    /// Moves those beyond the end of a database to its last sample.
    void MoveInside(quint64 nrOfSamples);
    /// Locks or unlocks the current one.
    void MarkerLock();
    /// Makes the marker nearest to the sample the current one.
    void MakeCurrent(quint64 sample);
    /// Makes the marker at this place of the list the current one.
    void SelectMarker(size_t index);
    /// Makes the next marker behind or before the current one the current one. False when there is none.
    bool SelectNext(bool forward);

private:
    mutable std::mutex mutex;
    std::vector<Marker> markers;
};
