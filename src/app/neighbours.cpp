#include "app/neighbours.h"

#include "appliance/vantel_client_intf.h"
#include "automation/python_server.h"
#include "config/main_app_cfg_db.h"

Neighbours MakeNeighbours(MainAppCfgDB &project)
{
    Neighbours neighbours;
    neighbours.pythonIntf = std::make_unique<PythonServer>(*neighbours.scriptRoot);
    neighbours.tclConsole = std::make_unique<TclConsoleWidget>();
    neighbours.initClt = std::make_unique<InitClt>();
    neighbours.vivadoIntf = std::make_unique<VivadoIntf>(&project);
    neighbours.vantelIntf = std::make_unique<VantelClientIntf>(project.LocalServer());
    neighbours.vantelConnection = std::make_unique<VantelConnection>(&project, neighbours.vantelIntf.get());
    neighbours.vantelConnectionHandler =
        std::make_unique<chVantelConnection>(&project, neighbours.vantelIntf.get());
    neighbours.netlistExplorer = std::make_unique<NetlistExplorer>(neighbours.vivadoIntf.get());
    neighbours.coreInsertion = std::make_unique<CoreInsertion>();
    neighbours.captureControl = std::make_unique<CaptureControl>(&project, neighbours.vantelIntf.get());
    neighbours.designDebugging = std::make_unique<DesignDebugging>();
    return neighbours;
}
