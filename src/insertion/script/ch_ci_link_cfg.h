#pragma once

#include "foundation/commands/panel_script_handler.h"

class LinkCfg;

/// "link_configuration": the part, and the lanes, pins and clock of the link.
class chCiLinkCfg : public PanelScriptHandler
{
public:
    explicit chCiLinkCfg(LinkCfg *step);

private:
    void AddConnection(LinkCfg *step);
    void AddI2c(LinkCfg *step);
    void AddRates(LinkCfg *step);
};
