#pragma once

#include "foundation/logging/log_message_type.h"

#include <map>
#include <memory>
#include <QObject>
#include <QSet>

class CaptureTarget;
class MainAppCfgDB;
class UnitCapture;

/// The captures of the open project, one object for each place on the appliance.
class UnitCaptures : public QObject
{
    Q_OBJECT

public:
    /// Lets go of those of the project before.
    void SetProject(MainAppCfgDB *newProject);

    /// By the place of the capture unit in the debug core; null without a project.
    std::shared_ptr<UnitCapture> At(int captureUnitIndex);
    /// The places on the appliance where something runs.
    QSet<int> RunningPlaces() const;
    /// Waves that were in use aren't any more.
    void EndLateOnes();

signals:
    // See UnitCapture.
    void DeleteCapture(const CaptureTarget &target, bool updateSdf);
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    void FilesReplaced();

private:
    MainAppCfgDB *project = nullptr;
    std::map<int, std::shared_ptr<UnitCapture>> all;
};
