#pragma once

#include "foundation/commands/panel_script_handler.h"

class CaptureUnits;
class DataGroup;
class IPTree;

/// "data_group": the groups of the current unit, the probes of the current group, and under "cells" the
/// questions to the design that find nets for them.
class chCiDataGroup : public PanelScriptHandler
{
public:
    explicit chCiDataGroup(CaptureUnits *step);

private:
    void AddTree(IPTree *tree);
    void AddProbes(IPTree *tree, DataGroup *form);
    void AddQueries(DataGroup *form);
};
