#pragma once

#include "fpga/catalogue/fpga_db.h"

/// The program's parts, and those that only the stand-in knows. Link test_fpga_db.
inline void ReadCatalogues()
{
    FpgaDb::GetInstance()->ReadFpgaDb(DEVICE_DATABASE);
    FpgaDb::GetInstance()->ReadFpgaDb(TEST_FPGA_DB_INDEX);
}
