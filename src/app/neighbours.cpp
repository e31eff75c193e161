#include "app/neighbours.h"

#include "config/main_app_cfg_db.h"

Neighbours MakeNeighbours(MainAppCfgDB &project)
{
    Neighbours neighbours;
    neighbours.captureControl = std::make_unique<CaptureControl>(&project, neighbours.vantelIntf.get());
    neighbours.designDebugging = std::make_unique<DesignDebugging>();
    return neighbours;
}
