#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/capture_target.h"
#include "foundation/commands/script_cmd.h"

/// The script commands for the appliance. What they need of the rest of the program leaves as a signal.
class chVantelConnection : public QObject, public ScriptCmdHandler
{
    Q_OBJECT

public:
    using QObject::QObject;

signals:
    /// For the appliance client, which deletes it when it is done.
    void VtCmdSignal(VtCmd *command);
    /// Asks for the project to be written; the receiver says whether it was.
    void SaveProjectFile(bool *success);
    /// The appliance holds the project file now.
    void ProjectFileSent();
    /// A capture was found running on the appliance with this configuration.
    void StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &configuration);
};
