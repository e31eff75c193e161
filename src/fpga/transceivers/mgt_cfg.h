#pragma once

#include "fpga/transceivers/mgt_xil.h"

/// The transceivers at both ends of the program's link.
class MgtCfg
{
public:
    static MgtCfg *GetInstance();

    /// Gives both ends the settings of the open project. They must stay until others take their place.
    void SetCfg(CfgDBLinkSettings *settings);

    /// The debug core's end.
    MgtXil *GetMgtIP() { return &ip; }

private:
    MgtXil ruvir{MgtXil::Ruvir};
    MgtXil ip{MgtXil::IP};
};
