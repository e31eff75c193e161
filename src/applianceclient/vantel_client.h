#pragma once

#include "applianceclient/vt_cfg.h"

/// The program's connections to capture appliances.
class VantelClient
{
public:
    VtCfg *getVtCfg() { return &cfg; }

private:
    VtCfg cfg;
};
