#pragma once

#include "applianceclient/commands/vs_eye_scan.h"
#include "foundation/hand_over.h"

#include <atomic>
#include <mutex>
#include <QObject>
#include <stop_token>

/// Receives the values of one lane's eye scan, for one stream. The signals come in the stream's thread.
///
/// Its owner may delete it as soon as it has ended, and no sooner.
class EyeScanProxy : public QObject
{
    Q_OBJECT

public:
    explicit EyeScanProxy(QObject *parent = nullptr) : QObject(parent) {}
    /// The source cuts the stream off, whatever the appliance does.
    explicit EyeScanProxy(const std::stop_source &cancel) : cancel(cancel) {}
    ~EyeScanProxy() override;

    bool getStarted() const { return started; }
    void setStarted(bool value);
    void SendEyeScanValue(const VsEyeScanValue &batch) { emit NewEyeScanValue(batch); }

    /// The stream is over, well or not, whether it had started or not.
    bool getEnded() const { return ended; }
    void setEnded();

    /// Done with the start or the end, whichever comes first.
    HandOver getStartedOrEnded() const { return startedOrEnded; }
    std::stop_source getCancel() const { return cancel; }

signals:
    void NewEyeScanValue(VsEyeScanValue batch);
    /// After the last batch.
    void Ended();

private:
    std::atomic<bool> started = false;
    std::atomic<bool> ended = false;
    const HandOver startedOrEnded;
    const std::stop_source cancel;
    std::mutex ending; // an owner who has seen the flag waits here for the signal to be out
};
