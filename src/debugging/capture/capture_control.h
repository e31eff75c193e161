#pragma once

#include "debugging/capture/capture_progress_tracking.h"
#include "debugging/capture/capture_request.h"
#include "foundation/logging/log_message_type.h"

#include <QSet>
#include <stop_token>

class MainAppCfgDB;

/// Carries out on the appliance what the debug page asks for, and follows the captures that run there.
class CaptureControl : public QObject, public CaptureRequests
{
    Q_OBJECT

public:
    CaptureControl(MainAppCfgDB *cfg, VantelIntf *vantelIntf);

    /// The project goes: nothing more is reported of its captures.
    void StopTracking();

    AskForRanges WayToRanges(const CaptureTarget &target, const CaptureRangesRequest &request) override;
    ZemRes Configure(const CaptureTarget &target) override;
    ZemRes Start(const CaptureTarget &target, bool forced) override;
    ZemRes Stop(const CaptureTarget &target) override;
    ZemRes Download(const CaptureTarget &target) override;
    ZemRes CancelDownload(const CaptureTarget &target) override;
    ZemRes CancelEncoding(const CaptureTarget &target) override;

public slots:
    void DeleteCapture(const CaptureTarget &target, bool updateSdf);
    /// Follows a capture that was found running on the appliance with this configuration.
    void StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &configuration,
                            bool keepSettings);

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    void Progress(const RunningCapture &capture, const CaptureProgress &progress);
    /// The appliance works with this configuration, whatever the project says.
    void UpdateFromVantelConfig(const CaptureTarget &target, const CaptureConfigVantel &configuration,
                                bool keepSettings);
    /// By their places on the appliance.
    void RunningUnitsWanted(QSet<int> *units);

private:
    ZemRes WriteConfig(const CaptureTarget &target) const;
    ZemRes CarryOut(const std::function<ZemRes()> &calls);
    ZemRes ConfigureAndStart(const CaptureTarget &target, bool forced);
    void WarnOfMissingTriggers(const QList<int> &started);
    QSet<int> RunningUnits();
    void HandleErrors(ZemRes result);

    MainAppCfgDB *const cfg;
    VantelIntf *const vantelIntf;
    CaptureProgressTracking tracking;
    QSet<quint32> silentUnits;  // whose last report was a network error
    std::stop_source whileOpen; // stopped when the project goes
};
