#pragma once

#include "config/core_copy.h"
#include "vendortool/hdl/instantiation_files.h"

/// A writer whose file is about the project's wrapper.
template <class Writer>
class ForCoreWrapper : public Writer
{
public:
    int Start() override
    {
        this->SetComponentName(this->cfg->coreInsertion.RunInsertion()->IpWrapperName());
        return Writer::Start();
    }
};

using IPMakeVhdlComponentXil = ForCoreWrapper<IPMakeVhdlComponent>;
using IPMakeVerilogModuleXil = ForCoreWrapper<IPMakeVerilogModule>;

class IPMakeVhdlTemplateXil : public ForCoreWrapper<IPMakeVhdlTemplate>
{
public:
    IPMakeVhdlTemplateXil() { SetFileExtension("vho"); }
};

class IPMakeVerilogTemplateXil : public ForCoreWrapper<IPMakeVerilogTemplate>
{
public:
    IPMakeVerilogTemplateXil() { SetFileExtension("vo"); }
};
