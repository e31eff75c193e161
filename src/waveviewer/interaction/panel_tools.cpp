#include "waveviewer/interaction/panel_tools.h"

#include "waveviewer/interaction/drag_and_drop.h"
#include "waveviewer/interaction/panel_windows.h"

PanelTools::PanelTools(WavePanel *panel)
    : panel(panel), selection(panel), markers(panel), editing(panel), buses(panel),
      dragAndDrop(std::make_unique<DragAndDrop>(panel, editing)),
      windows(std::make_unique<PanelWindows>(panel, markers))
{
}

PanelTools::~PanelTools() = default;
