#pragma once

#include "vendortool/hdl/ip_gen_id_rom.h"
#include "vendortool/steps/ip_insert_base.h"

/// Only the ROM needs a file: the synthesis infers the other memories from the HDL.
class IPGenMemoriesXil : public IpInsertBase
{
public:
    void SetCfg(const CoreCopy *core) { idRom.SetCfg(core); }
    void SetOutputDir(const QString &path) { folder = path; }

    int Generate()
    {
        BeginStep(FlowStep::GenerateMemories);
        return EndStep(idRom.WriteRomContentFile(folder + "/src/zmi_ipir.mem"));
    }

private:
    IPGenIdRom idRom;
};
