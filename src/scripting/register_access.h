#pragma once

#include "foundation/commands/panel_script_handler.h"

class VantelIntf;

// The root's commands that read and write registers of the capture hardware, the probe and the debug core.

bool IsRegisterAccess(const QString &name);
/// All words are hexadecimal. Without an appliance interface the access fails.
ScriptAnswer AccessRegister(VantelIntf *vantelIntf, const QString &name, const QStringList &words);
