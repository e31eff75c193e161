#pragma once

#include "foundation/commands/script_cmd.h"

class VantelIntf;

// The extensions through which the appliance's files reach a client. Both are run in the GUI thread.

/// For the command "get_file".
class SceGetVantelFile : public ScriptCmdExtension
{
public:
    /// Sends the file, which exists. After a result without error it may be removed.
    virtual ZemRes Run(VantelIntf *vantelIntf, const QString &fileName) = 0;
};

/// For the command "get_dir_info". It knows its folder, but not on which appliance.
class SceGetDirInfo : public ScriptCmdExtension
{
public:
    virtual ZemRes Run(VantelIntf *vantelIntf, const QString &appliance) = 0;
};
