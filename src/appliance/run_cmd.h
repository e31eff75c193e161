#pragma once

#include "applianceclient/commands/vt_cmd.h"

class VantelClient;

/// Has the client's engine run the command, and waits for it. The engine has reported what failed.
ZemRes RunCmd(VantelClient &client, std::unique_ptr<VtCmd> command);
