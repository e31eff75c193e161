#pragma once

#include <QString>

/// How far a capture has come, as the appliance reports it.
class CaptureInfo
{
public:
    /// Some phases are reported in two steps.
    enum State : quint32 {
        Idle = 0,
        Prefetching = 1,
        WaitingForTrigger = 2,
        Capturing = 3,
        CapturingStep2 = 4,
        Transferring = 5,
        TransferringStep2 = 6,
        Encoding = 7,
        EncodingStep2 = 8,
        Done = 9,
        StateCount,
    };

    State getState() const { return state; }
    void setState(State value) { state = value; }
    quint64 getCaptureNr() const { return captureNr; }
    void setCaptureNr(quint64 value) { captureNr = value; }
    /// Within the current capture.
    quint64 getSampleNr() const { return sampleNr; }
    void setSampleNr(quint64 value) { sampleNr = value; }
    /// Of the transfer or the encoding, in percent.
    quint8 getProgress() const { return progress; }
    void setProgress(quint8 value) { progress = value; }

    bool getCaptureAborted() const { return captureAborted; }
    void setCaptureAborted(bool value) { captureAborted = value; }
    bool getTransferAborted() const { return transferAborted; }
    void setTransferAborted(bool value) { transferAborted = value; }
    bool getEncodingAborted() const { return encodingAborted; }
    void setEncodingAborted(bool value) { encodingAborted = value; }
    bool getOverflow() const { return overflow; }
    void setOverflow(bool value) { overflow = value; }

    /// Somebody has ended the session, and the capture with it.
    bool getSessionEnded() const { return sessionEnded; }
    void setSessionEnded(bool value) { sessionEnded = value; }

    /// On the appliance.
    const QString &getOutputFolder() const { return outputFolder; }
    void setOutputFolder(const QString &value) { outputFolder = value; }

private:
    State state = Idle;
    quint64 captureNr = 0;
    quint64 sampleNr = 0;
    quint8 progress = 0;
    bool captureAborted = false;
    bool transferAborted = false;
    bool encodingAborted = false;
    bool overflow = false;
    bool sessionEnded = false;
    QString outputFolder;
};
