#pragma once

#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/capture_target.h"
#include "debugging/capture_progress.h"
#include "debugging/capture_ranges.h"

#include <QObject>

/// Carries out on the appliance what the debug pages ask for, and follows the captures that run there.
class CaptureControl : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

public slots:
    /// The reply is filled when the call returns.
    virtual void GetCaptureRanges(const CaptureTarget &target, CaptureRangesRequest *request,
                                  CaptureRangesReply *reply) = 0;
    virtual void ConfigureCapture(const CaptureTarget &target) = 0;
    /// Forced: at once, whatever the trigger says.
    virtual void StartCapture(const CaptureTarget &target, bool forced) = 0;
    virtual void StopCapture(const CaptureTarget &target) = 0;
    virtual void DownloadData(const CaptureTarget &target) = 0;
    virtual void CancelDownloadData(const CaptureTarget &target) = 0;
    virtual void CancelDataEncoding(const CaptureTarget &target) = 0;
    virtual void DeleteCapture(const CaptureTarget &target, bool updateSdf) = 0;
    /// Follows a capture that was found running on the appliance with this configuration.
    virtual void StartStateTracking(const CaptureTarget &target,
                                    const CaptureConfigVantel &configuration) = 0;

signals:
    void Log(const QString &text, quint32 type, bool msgBox);
    void Progress(const RunningCapture &capture, const CaptureProgress &progress);
    /// The appliance works with this configuration, whatever the project says.
    void UpdateFromVantelConfig(const CaptureTarget &target, const CaptureConfigVantel &configuration);
};
