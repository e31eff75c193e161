#pragma once

#include "waveviewer/interaction/bus_editing.h"
#include "waveviewer/interaction/marker_commands.h"
#include "waveviewer/interaction/wave_editing.h"
#include "waveviewer/interaction/wave_selection.h"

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
