#pragma once

#include "vendortool/steps/build_steps.h"

/// Only the ROM needs a file: the synthesis infers the other memories from the HDL.
class IPGenMemoriesXil : public IPGenMemories
{
protected:
    int GenerateIdentificationROM() override
    {
        return idRom.WriteRomContentFile(memoryFolder + "/zmi_ipir.mem");
    }
};
