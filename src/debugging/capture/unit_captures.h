#pragma once

#include "foundation/logging/log_message_type.h"

#include <map>
#include <memory>
#include <QObject>
#include <QSet>

class CaptureTarget;
class MainAppCfgDB;
class UnitCapture;

/// The captures of the open project, one object for each capture unit that it has or had.
class UnitCaptures : public QObject
{
    Q_OBJECT

public:
    /// Lets go of those of the project before.
    void SetProject(MainAppCfgDB *newProject);

    /// By the id, which stays when other units come and go, and when an archive takes the project's place.
    std::shared_ptr<UnitCapture> Of(int unitId);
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
