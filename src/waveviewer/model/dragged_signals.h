#pragma once

/// The kind of data that a drag of signals brings to a panel: one signal name in each line.
inline constexpr const char *draggedSignalNames = "Korvan_v2/Waves/AddSignals";
