#pragma once

#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/capture_target.h"
#include "debugging/capture_progress.h"
#include "debugging/capture_ranges.h"
#include "foundation/logging/log_message_type.h"

#include <QWidget>

class MainAppCfgDB;
class ScriptCmdHandler;

/// The page where the engineer sets triggers, runs captures and looks at them.
class DesignDebugging : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    /// Answers the script commands for this page.
    virtual ScriptCmdHandler *GetScriptCmdHandler() = 0;

    /// Shows none of the project's capture units until the next UpdateCfg.
    virtual void SetCfg(MainAppCfgDB *cfg) = 0;
    /// Shows the project, and the way to its debug core, as they are now.
    virtual void UpdateCfg(bool showProgress) = 0;
    /// The appliance holds the project file now.
    virtual void ProjectFileSent() = 0;
    virtual void CloseAllRemoteSdfDataBases(bool closingProject) = 0;
    /// Closes all that is open, before what the page works with goes.
    virtual void CleanUp() = 0;

public slots:
    virtual void SessionConnected(bool connected) = 0;
    virtual void Progress(const RunningCapture &capture, const CaptureProgress &progress) = 0;
    virtual void UpdateFromVantelConfig(const CaptureTarget &target,
                                        const CaptureConfigVantel &configuration) = 0;

signals:
    // Requests to the capture control.
    void GetCaptureRanges(const CaptureTarget &target, CaptureRangesRequest *request,
                          CaptureRangesReply *reply);
    void ConfigureCapture(const CaptureTarget &target);
    void StartCapture(const CaptureTarget &target, bool forced);
    void StopCapture(const CaptureTarget &target);
    void DownloadData(const CaptureTarget &target);
    void CancelDownloadData(const CaptureTarget &target);
    void CancelDataEncoding(const CaptureTarget &target);
    void DeleteCapture(const CaptureTarget &target, bool updateSdf);

    void Log(const QString &text, quint32 type, bool msgBox);
    void ZemLog(const QString &text, LogMessage::Type type, bool msgBox);
    /// Asks to be shown.
    void RequestSelect();
};
