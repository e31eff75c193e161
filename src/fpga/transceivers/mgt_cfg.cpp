#include "fpga/transceivers/mgt_cfg.h"

MgtCfg *MgtCfg::GetInstance()
{
    static MgtCfg instance;
    return &instance;
}

void MgtCfg::SetCfg(CfgDBLinkSettings *settings)
{
    ruvir.SetCfg(settings);
    ip.SetCfg(settings);
}
