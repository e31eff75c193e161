#include "app/neighbours.h"

#include "config/main_app_cfg_db.h"

Neighbours::Neighbours(MainAppCfgDB &project)
    : vivadoIntf(&project), netlistExplorer(&vivadoIntf), vantelIntf(project.LocalServer()),
      vantelConnection(&project, &vantelIntf), captureControl(&project, &vantelIntf),
      vantelConnectionHandler(&project, &vantelIntf), pythonIntf(scriptRoot)
{
}

Neighbours::~Neighbours() = default;
