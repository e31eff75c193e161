#pragma once

#include "foundation/commands/zem_cmd_handler.h"

class AdminConnectionDialog;
class EmergencyDialog;
class VantelConnectionUi;

/// Brings what the appliance client has for the user to see to the window that is open.
class CmdHandlerUi : public ZemCmdHandler
{
    Q_OBJECT

public:
    using ZemCmdHandler::ZemCmdHandler;

    /// Null when it closes.
    void setAdminConnectionDialog(AdminConnectionDialog *dialog) { adminConnectionDialog = dialog; }
    void setVantelConnectionUi(VantelConnectionUi *panel) { vantelConnectionUi = panel; }
    void setEmergencyDialog(EmergencyDialog *dialog) { emergencyDialog = dialog; }

    void Handle(ZemCmd *cmd) override;

private:
    AdminConnectionDialog *adminConnectionDialog = nullptr;
    VantelConnectionUi *vantelConnectionUi = nullptr;
    EmergencyDialog *emergencyDialog = nullptr;
};
