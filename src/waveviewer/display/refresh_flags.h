#pragma once

/// What changed, so what the next refresh of the panel has to do. Each value is a request of its own: they
/// are no bits to be combined.
enum RefreshFlags : int {
    RefreshAfterLoad = 0,
    RefreshAfterReload = 1,
    RefreshAfterClose = 2,
    RefreshMarkers = 3, // came or went; also a new size of the panel
    RefreshZoom = 4,
    RefreshValues = 7, // the current marker moved
    RefreshSelection = 8,
    RefreshVerticalScroll = 9, // also another form of the names
    RefreshBusCreated = 10,
    RefreshBusSplit = 11,
    RefreshWavesSwapped = 12,
    RefreshWaveRenamed = 14,
    RefreshWaveHeight = 15,
    RefreshColors = 16,
    RefreshRadix = 17,
    RefreshFormat = 18,
    RefreshBusExpanded = 19,
    RefreshWavesMoved = 22, // also pasted, deleted or dropped
    RefreshSeparatorAdded = 24,
    RefreshGroups = 25,
    RefreshSettings = 26,
    RefreshSelectAll = 27,
    RefreshTimeUnit = 28,
};
