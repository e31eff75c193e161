#pragma once

/// What changed on a panel. Every refresh makes the picture of now, whatever it was asked for; what some do
/// beside that stands in wave_panel.cpp. The values are no bits to be combined.
enum RefreshFlags {
    RefreshAfterLoad,
    RefreshAfterReload,
    RefreshAfterClose,
    RefreshMarkers, // came or went; also a new size of the panel
    RefreshZoom,
    RefreshValues, // the current marker moved
    RefreshSelection,
    RefreshVerticalScroll, // also another form of the names
    RefreshBusCreated,
    RefreshBusSplit,
    RefreshWavesSwapped,
    RefreshWaveRenamed,
    RefreshWaveHeight,
    RefreshColors,
    RefreshRadix,
    RefreshFormat,
    RefreshBusExpanded,
    RefreshWavesMoved, // also pasted, deleted or dropped
    RefreshSeparatorAdded,
    RefreshGroups,
    RefreshSettings,
    RefreshSelectAll,
    RefreshTimeUnit,
};
