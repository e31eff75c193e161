#pragma once

#include "capture_control.h"
#include "ch_main.h"
#include "ch_vantel_connection.h"
#include "core_insertion.h"
#include "design_debugging.h"
#include "init_clt.h"
#include "netlist_explorer.h"
#include "python_intf.h"
#include "tcl_console_widget.h"
#include "vantel_connection.h"
#include "vantel_intf.h"
#include "vivado_intf.h"

#include <memory>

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
