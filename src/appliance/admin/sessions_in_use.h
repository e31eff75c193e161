#pragma once

#include "applianceclient/commands/vt_cmd.h"

/// Who works with the appliance now, for a question before that ends. Asks the appliance.
QString SessionsInUse(const VtCmdEmit &send, VtCfgLink *link);
