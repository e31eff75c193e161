#pragma once

#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/capture_target.h"
#include "foundation/logging/zem_log.h"

class VantelConnectionUi;

/// The way from an appliance that can be reached to one that holds the open project.
class VantelConnection : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Connects, and sends the project when one is open. With showDialog the user chooses the appliance.
    /// Returns 0, or the code of what failed; the user has been told by then.
    virtual int Run(bool showDialog) = 0;
    /// Its panel, which stays hidden without showDialog.
    virtual VantelConnectionUi *getVantelConnectionUi() = 0;
    /// Brings the project in line with the captures that the connected appliance holds.
    virtual void UpdateSessionAndStateFromVantel() = 0;

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
    /// Asks for the project to be written; the receiver says whether it was.
    void SaveProjectFile(bool *success);
    /// The appliance holds the project file now.
    void ProjectFileSent();
    /// A capture was found running on the appliance with this configuration.
    void StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &configuration);
};
