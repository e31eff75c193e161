#pragma once

#include "debugging/capture/capture_request.h"
#include "foundation/logging/log_message_type.h"

#include <map>
#include <memory>
#include <QObject>
#include <QSet>

class MainAppCfgDB;
class UnitCapture;

/// The captures of the open project, one object for each place on the appliance, and what can be asked of
/// them there.
class UnitCaptures : public QObject, public CaptureRequests
{
    Q_OBJECT

public:
    /// Asked before others take the place of a data group's waves: whoever shows them closes them. False
    /// while they are in use.
    using CloseWaves = std::function<bool(int captureUnitIndex, int dataGroup)>;

    UnitCaptures(MainAppCfgDB *cfg, const CloseWaves &closeWaves) : closeWaves(closeWaves), cfg(cfg) {}

    /// By the place of the capture unit in the debug core.
    std::shared_ptr<UnitCapture> At(int captureUnitIndex);
    /// The places on the appliance where something runs.
    QSet<int> RunningPlaces(const CaptureFilter &filter = AllCaptures) const;
    /// Whether the appliance has a capture that the user hasn't fetched.
    bool AnyUnfetched(const CaptureFilter &filter = AllCaptures) const;
    /// It goes with the session.
    void ForgetUnfetched(const CaptureFilter &filter);
    /// Waves that were in use aren't any more.
    void EndLateOnes();
    /// The project goes: nothing more reaches it, and the next one begins without captures.
    void LetGo();
    /// Has the appliance forget a capture.
    virtual void Delete(const CaptureTarget &target, bool updateSdf) = 0;

    const CloseWaves closeWaves;

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    /// See UnitCapture.
    void FilesReplaced();

protected:
    MainAppCfgDB *const cfg;

private:
    std::map<int, std::shared_ptr<UnitCapture>> all;
};
