#pragma once

#include "fpga/catalogue/fpga_db.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

/// The program's parts, and those that only the stand-in knows. Link test_fpga_db.
inline void ReadCatalogues()
{
    FpgaDb::GetInstance()->ReadFpgaDb(VivadoStandIn::DeviceDatabase());
    FpgaDb::GetInstance()->ReadFpgaDb(InBuild("tools/vivado_standin/test_db/FpgaDb.xml"));
}
