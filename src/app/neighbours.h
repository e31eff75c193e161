#pragma once

#include "appliance/ch_vantel_connection.h"
#include "appliance/cmd_handler_irq.h"
#include "appliance/cmd_handler_ui.h"
#include "appliance/connection/vantel_connection.h"
#include "appliance/vantel_client_intf.h"
#include "automation/python_intf.h"
#include "debugging/capture/capture_control.h"
#include "debugging/page/design_debugging.h"
#include "insertion/core_insertion.h"
#include "insertion/netlist/netlist_explorer.h"
#include "scripting/ch_main.h"
#include "scripting/console/tcl_console_widget.h"
#include "vendortool/links/init_clt.h"
#include "vendortool/links/vivado_intf.h"

class CurrentProject;

/// What the main window wires together. They end from the last to the first, and many deliver events
/// meanwhile: each stands behind those that it works with.
struct Neighbours {
    /// The project says whether they work with the local probe server.
    explicit Neighbours(CurrentProject &project);
    ~Neighbours();

    chMain scriptRoot;

    VivadoIntf vivadoIntf;
    InitClt initClt{vivadoIntf};
    NetlistExplorer netlistExplorer;
    CoreInsertion coreInsertion;

    CmdHandlerUi cmdHandlerUi;
    CmdHandlerIrq cmdHandlerIrq;
    VantelClientIntf vantelIntf;
    VantelConnection vantelConnection;
    CaptureControl captureControl;
    DesignDebugging designDebugging;
    chVantelConnection vantelConnectionHandler;

    TclConsoleWidget tclConsole;
    PythonIntf pythonIntf; // serves only when the command line asks for that
};
