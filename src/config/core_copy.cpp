#include "config/core_copy.h"

#include "config/main_app_cfg_db.h"
#include "config/nets_of_core.h"

CoreCopy::CoreCopy(const MainAppCfgDB &project)
    : ProjectSections(project.Plan()), netlistFlow(project.FlowType() == MainAppCfgDB::Netlist)
{
    if (netlistFlow) // debugging may have named the probes already
        ForgetNames(*this, netlistFlow);
    CfgDBRunInsertion &options = *coreInsertion.RunInsertion();
    enteredOutputFolder = options.OutputFolder();
    options.SetOutputFolder(options.OutputFolderAbsolute());
}

ProjectSections CoreCopy::ForProject() const
{
    ProjectSections core = *this;
    core.coreInsertion.RunInsertion()->SetOutputFolder(enteredOutputFolder);
    return core;
}
