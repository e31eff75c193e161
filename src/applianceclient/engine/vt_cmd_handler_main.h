#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "applianceclient/records/vt_cfg_user.h"
#include "applianceclient/transport/eye_scan_handler.h"
#include "foundation/commands/zem_cmd_handler.h"
#include "foundation/logging/zem_log.h"

class VantelClient;
class VtCfgVantel;
class VtCmdEyeScan;
class VtCmdEyeScanValue;
class VtCmdFileManagement;
class VtCmdGetUsbRuvirInfo;
class VtCmdGetUsbRuvirState;
class VtCmdHwUnitMsg;
class VtCmdIbert;
class VtCmdSessionAddRemove;
class VtCmdSessionConnection;
class VtCmdSessionCount;
class VtCmdSessionGetInfo;
class VtCmdSessionNewUuid;
class VtCmdSessionUpdate;
class VtCmdUsersManagement;
class VtCmdVantelAddRemove;
class VtCmdVantelConnection;

/// The dispatcher: turns commands into calls of the client. Events, and requests that are meant for the
/// windows, pass unhandled.
class VtCmdHandlerMain : public ZemCmdHandler
{
    Q_OBJECT

public:
    explicit VtCmdHandlerMain(VantelClient *client) : client(client) {}

    void Handle(ZemCmd *cmd) override;
    void StopEyeScans() { eyeScans.StopAll(); }

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
    void ReqAppClose();

private:
    /// The result of a command, or nothing for one that goes on to the other handlers.
    using Outcome = std::optional<ZemRes>;

    Outcome Dispatch(ZemCmd *cmd);
    Outcome DispatchSessions(ZemCmd *cmd);
    Outcome DispatchHardware(ZemCmd *cmd);

    Outcome HandleVantelConnection(const VtCmdVantelConnection &cmd);
    ZemRes CheckCredentials(VtCfgVantel *vantel, const QString &userName, VtCfgUser::Role role);
    Outcome HandleVantelAddRemove(const VtCmdVantelAddRemove &cmd);
    Outcome HandleHwUnitMsg(const VtCmdHwUnitMsg &cmd);
    Outcome HandleStartAdminConsole(const VtCmdVantel &cmd);
    ZemRes HandleUsersManagement(const VtCmdUsersManagement &cmd);
    ZemRes HandleFileManagement(VtCmdFileManagement &cmd);
    ZemRes HandleDiskUsage(VtCmdFileManagement &cmd);
    ZemRes HandleDownloadFile(const VtCmdFileManagement &cmd);

    Outcome HandleSessionConnection(const VtCmdSessionConnection &cmd);
    ZemRes HandleSessionUpdate(const VtCmdSessionUpdate &cmd);
    ZemRes HandleSessionGetInfo(const VtCmdSessionGetInfo &cmd);
    ZemRes HandleSessionAddRemove(const VtCmdSessionAddRemove &cmd);

    ZemRes HandleIbert(const VtCmdIbert &cmd);
    ZemRes HandleEyeScan(const VtCmdEyeScan &cmd);
    ZemRes HandleEyeScanValue(VtCmdEyeScanValue &cmd);
    ZemRes HandleGetUsbRuvirState(const VtCmdGetUsbRuvirState &cmd);
    ZemRes HandleGetUsbRuvirInfo(const VtCmdGetUsbRuvirInfo &cmd);

    VantelClient *client;
    EyeScanHandler eyeScans;
};
