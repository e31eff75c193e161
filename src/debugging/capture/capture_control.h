#pragma once

#include "debugging/capture/capture_progress_tracking.h"
#include "debugging/capture/capture_request.h"
#include "foundation/logging/log_message_type.h"

#include <QSet>
#include <stop_token>

class MainAppCfgDB;
class ZemRes;

/// Carries out on the appliance what the debug page asks for, and follows the captures that run there. A
/// request returns when the appliance has answered. Events may be delivered meanwhile, and close the project.
class CaptureControl : public QObject
{
    Q_OBJECT

public:
    CaptureControl(MainAppCfgDB *cfg, VantelIntf *vantelIntf);

    /// The project goes: nothing more is reported of its captures.
    void StopTracking();

public slots:
    /// Gives what asks the appliance, beside the GUI thread. Nothing while no probe is in use.
    void GetCaptureRanges(const CaptureTarget &target, const CaptureRangesRequest &request,
                          AskForRanges *ask);
    void ConfigureCapture(const CaptureTarget &target);
    /// Forced: at once, whatever the trigger says.
    void StartCapture(const CaptureTarget &target, bool forced);
    void StopCapture(const CaptureTarget &target);
    void DownloadData(const CaptureTarget &target);
    void CancelDownloadData(const CaptureTarget &target);
    void CancelDataEncoding(const CaptureTarget &target);
    void DeleteCapture(const CaptureTarget &target, bool updateSdf);
    /// Follows a capture that was found running on the appliance with this configuration.
    void StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &configuration,
                            bool keepSettings);

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    /// Comes before the request returns, and before any report of its captures.
    void RequestDone(CaptureRequest request, const CaptureTarget &target, const ZemRes &result);
    void Progress(const RunningCapture &capture, const CaptureProgress &progress);
    /// The appliance works with this configuration, whatever the project says.
    void UpdateFromVantelConfig(const CaptureTarget &target, const CaptureConfigVantel &configuration,
                                bool keepSettings);
    /// By their places on the appliance.
    void RunningUnitsWanted(QSet<int> *units);

private:
    ZemRes WriteConfig(const CaptureTarget &target) const;
    void CarryOut(CaptureRequest request, CaptureTarget target, const std::function<ZemRes()> &calls);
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
