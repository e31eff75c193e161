#pragma once

#include "foundation/commands/zem_cmd_handler.h"

class VantelClient;
class VtCfgLink;

/// A link's place in the engine's chain of handlers, for as long as its user is logged in. It lets every
/// command pass: what they do stands in VtCmdHandlerMain.
class VtCmdHandlerVantel : public ZemCmdHandler
{
public:
    VtCmdHandlerVantel(VantelClient *, VtCfgLink *, QObject *parent) : ZemCmdHandler(parent) {}

    void Handle(ZemCmd *) override {}
};
