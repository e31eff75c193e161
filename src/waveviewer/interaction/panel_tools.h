#pragma once

#include "bus_editing.h"
#include "marker_commands.h"
#include "wave_editing.h"
#include "wave_selection.h"

class DragAndDrop;
class PanelWindows;

/// Everything that can be done with a panel, which is borrowed. Made and deleted in the GUI thread.
struct PanelTools {
    explicit PanelTools(WavePanel *panel);
    ~PanelTools();

    WavePanel *panel;
    WaveSelection selection;
    MarkerCommands markers;
    WaveEditing editing;
    BusEditing buses;
    std::unique_ptr<DragAndDrop> dragAndDrop;
    std::unique_ptr<PanelWindows> windows;
};
