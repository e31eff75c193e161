#pragma once

#include "debugging/capture/capture_progress_tracking.h"
#include "debugging/capture/unit_captures.h"

#include <stop_token>

/// Carries out on the appliance what the debug page asks for, and follows the captures that run there.
class CaptureControl : public UnitCaptures
{
    Q_OBJECT

public:
    CaptureControl(MainAppCfgDB *cfg, VantelIntf *vantelIntf, const CloseWaves &closeWaves);

    /// The project goes: nothing more is reported of its captures.
    void StopTracking();

    AskForRanges WayToRanges(const CaptureTarget &target, const CaptureRangesRequest &request) override;
    ZemRes Configure(const CaptureTarget &target) override;
    ZemRes Start(const CaptureTarget &target, bool forced) override;
    ZemRes Stop(const CaptureTarget &target) override;
    ZemRes Download(const CaptureTarget &target) override;
    ZemRes CancelDownload(const CaptureTarget &target) override;
    ZemRes CancelEncoding(const CaptureTarget &target) override;
    void Delete(const CaptureTarget &target, bool updateSdf) override;

public slots:
    /// Follows a capture that was found running on the appliance with this configuration.
    void StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &configuration,
                            bool keepSettings);

signals:
    /// The appliance works with this configuration, whatever the project says.
    void UpdateFromVantelConfig(const CaptureTarget &target, const CaptureConfigVantel &configuration);

private:
    ZemRes WriteConfig(const CaptureTarget &target) const;
    ZemRes CarryOut(const std::function<ZemRes()> &calls);
    ZemRes ConfigureAndStart(const CaptureTarget &target, bool forced);
    void WarnOfMissingTriggers(const QList<int> &started);
    void HandleErrors(ZemRes result);

    VantelIntf *const vantelIntf;
    CaptureProgressTracking tracking;
    QSet<quint32> silentUnits;  // whose last report was a network error
    std::stop_source whileOpen; // stopped when the project goes
};
