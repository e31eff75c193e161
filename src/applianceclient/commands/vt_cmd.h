#pragma once

#include "foundation/commands/zem_cmd.h"

#include <functional>
#include <stop_token>

class VtCfgLink;

/// What a client tells a server that ends a login without heartbeats.
enum class KeepAliveKind { Start, HeartBeat, Stop };

/// A request to the appliance client's engine, or an event of an appliance.
///
/// The engine owns a command from the moment it is handed over. What a command points to stays the issuer's,
/// unless it is given as a std::unique_ptr.
class VtCmd : public ZemCmd
{
public:
    enum Code : qint32 {
        DiscoverServers = 0x1001,
        VantelConnection = 0x1002,
        VantelAddRemove = 0x1003,
        VantelNicManagement = 0x1004,
        VantelIrq = 0x1005,
        HwUnitMsg = 0x1006,
        IpLinkState = 0x1007,
        IpInfo = 0x1008,
        KeepAlive = 0x1009,
        SessionConnection = 0x1101,
        SessionUpdate = 0x1102,
        SessionCount = 0x1103,
        SessionGetInfo = 0x1104,
        SessionAddRemove = 0x1105,
        SessionNewUuid = 0x1106,
        SessionsInfoForVantel = 0x1107,
        IpConnection = 0x1201,
        ClientConfigWrite = 0x2002, // has no fields, and so no class
        UsersManagement = 0x3001,
        StartAdminConsole = 0x4001,
        FileManagement = 0x5001,
        Ibert = 0x6001,
        EyeScan = 0x6002,
        EyeScanValue = 0x6003,
        UsbRuvirEvent = 0x7001,
        UsbRuvirEventAck = 0x7002,
        GetUsbRuvirState = 0x7003,
        GetUsbRuvirInfo = 0x7004,
        ProgramFlash = 0x8001,
    };

    explicit VtCmd(int type, ThreadType threadType = QueueThread) : ZemCmd(type, threadType) {}

    /// Whether the GUI thread waits for the command.
    bool getGuiThreadWaits() const { return guiThreadWaits; }
    void setGuiThreadWaits(bool value) { guiThreadWaits = value; }

    /// Ends the command's calls when whoever waits for it gives up.
    std::stop_token getStop() const { return stop; }
    void setStop(const std::stop_token &value) { stop = value; }

private:
    bool guiThreadWaits = false;
    std::stop_token stop;
};

/// A command for one link to an appliance.
class VtCmdVantel : public VtCmd
{
public:
    using VtCmd::VtCmd;

    VtCfgLink *getCfgLink() const { return cfgLink; }
    void setCfgLink(VtCfgLink *value) { cfgLink = value; }

private:
    VtCfgLink *cfgLink = nullptr;
};

/// Hands a command over to the engine, which deletes it. In any thread.
using VtCmdEmit = std::function<void(VtCmd *command)>;
