#pragma once

#include "foundation/commands/zem_cmd_handler.h"

class VantelConnectionUi;

/// Brings what the appliance client has for the user to see to the panel that is open.
class CmdHandlerUi : public ZemCmdHandler
{
    Q_OBJECT

public:
    using ZemCmdHandler::ZemCmdHandler;

    /// Null when it closes.
    void setVantelConnectionUi(VantelConnectionUi *panel) { vantelConnectionUi = panel; }

    void Handle(ZemCmd *cmd) override;

private:
    VantelConnectionUi *vantelConnectionUi = nullptr;
};
