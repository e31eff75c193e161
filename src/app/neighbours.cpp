#include "app/neighbours.h"

#include "config/current_project.h"

Neighbours::Neighbours(CurrentProject &project)
    : vivadoIntf(project.Cfg()), netlistExplorer(&vivadoIntf), vantelIntf(project.Cfg()->LocalServer()),
      vantelConnection(project.Cfg(), &vantelIntf),
      captureControl(project.Cfg(), &vantelIntf,
                     std::bind_front(&DesignDebugging::CloseWaves, &designDebugging)),
      designDebugging(captureControl), vantelConnectionHandler(project.Cfg(), &vantelIntf),
      pythonIntf(scriptRoot)
{
}

Neighbours::~Neighbours() = default;
