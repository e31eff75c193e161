#pragma once

#include "foundation/logging/log_message_type.h"

#include <map>
#include <memory>
#include <QObject>
#include <QSet>

class CaptureTarget;
class CfgDBCaptureUnit;
class MainAppCfgDB;
class UnitCapture;

/// The captures of the open project, one object for each capture unit that it has or had.
class UnitCaptures : public QObject
{
    Q_OBJECT

public:
    /// Lets go of those of the project before.
    void SetProject(MainAppCfgDB *newProject);

    /// By the unit's id, which stays when other units come and go, and when an archive takes the project's
    /// place. While a unit that the project lacks still captures at the place of this one, it's that capture:
    /// somebody has to stop it first.
    std::shared_ptr<UnitCapture> Of(const CfgDBCaptureUnit &unit);
    /// By the place on the appliance; null when there is none.
    std::shared_ptr<UnitCapture> At(int captureUnitIndex);
    /// The places on the appliance where something runs.
    QSet<int> RunningPlaces() const;
    /// Waves that were in use aren't any more.
    void EndLateOnes();

signals:
    // See UnitCapture.
    void DeleteCapture(const CaptureTarget &target, bool updateSdf);
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    MainAppCfgDB *project = nullptr;
    std::map<int, std::shared_ptr<UnitCapture>> all;
};
