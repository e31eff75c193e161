#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

/// Gives commands to the engine from any thread, and waits for them when asked.
///
/// Its signal must lead to VantelClient::VtCmdSlot. That slot may be called in any thread, so a direct
/// connection keeps a command from waiting for the GUI thread.
class VtCmdEmit : public LoggingQObject
{
    Q_OBJECT

public:
    explicit VtCmdEmit(LoggingQObject *parent = nullptr) : LoggingQObject(parent) {}

    /// With wait it returns when the command is gone: its replies are written and its errors logged. A
    /// waiting GUI thread delivers all events but user input, whatever keepUiAlive says.
    void EmitCmd(VtCmd *cmd, bool wait, bool keepUiAlive = true);

signals:
    void VtCmdSignal(VtCmd *cmd);
};
