#pragma once

#include "appliance/ch_vantel_connection.h"
#include "appliance/connection/vantel_connection.h"
#include "automation/python_intf.h"
#include "debugging/capture/capture_control.h"
#include "debugging/page/design_debugging.h"
#include "foundation/vantel_intf.h"
#include "insertion/core_insertion.h"
#include "insertion/netlist/netlist_explorer.h"
#include "scripting/ch_main.h"
#include "scripting/console/tcl_console_widget.h"
#include "vendortool/links/init_clt.h"
#include "vendortool/links/vivado_intf.h"

#include <memory>

class MainAppCfgDB;

/// What the main window wires together. Null where the program has no such part; only the root of the script
/// commands is always there.
struct Neighbours {
    std::unique_ptr<chMain> scriptRoot = std::make_unique<chMain>();
    std::unique_ptr<TclConsoleWidget> tclConsole;
    std::unique_ptr<PythonIntf> pythonIntf;

    std::unique_ptr<InitClt> initClt;
    std::unique_ptr<VivadoIntf> vivadoIntf;
    std::unique_ptr<NetlistExplorer> netlistExplorer;
    std::unique_ptr<CoreInsertion> coreInsertion;

    std::unique_ptr<VantelIntf> vantelIntf;
    std::unique_ptr<VantelConnection> vantelConnection;
    std::unique_ptr<chVantelConnection> vantelConnectionHandler;
    std::unique_ptr<CaptureControl> captureControl;
    std::unique_ptr<DesignDebugging> designDebugging;
};

/// The parts of the program, for this project. It says whether they work with the local probe server.
Neighbours MakeNeighbours(MainAppCfgDB &project);
