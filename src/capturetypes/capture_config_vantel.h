#pragma once

#include <QList>
#include <QString>

/// What the appliance needs to know of a capture unit's configuration, and tells when asked for it.
class CaptureConfigVantel
{
public:
    enum TransferMode : qint32 {
        UnknownMode = 0,
        Burst = 1,     // into the capture memory first, from there to the disk
        Streaming = 2, // to the disk while the capture runs
    };

    struct Signal {
        QString name;
        quint32 width = 0;
        bool trigger = false; // feeds the trigger logic
    };

    // The captured signals, in capture order.
    void AddSignal(const Signal &signal) { capturedSignals.append(signal); }
    quint32 SignalCount() const { return quint32(capturedSignals.size()); }
    /// Null for an index outside the list.
    const Signal *SignalAt(quint32 index) const
    {
        return index < SignalCount() ? &capturedSignals[index] : nullptr;
    }

    /// Bits in each sample beyond those of the signals.
    quint32 getDataPadding() const { return dataPadding; }
    void setDataPadding(quint32 value) { dataPadding = value; }
    /// In hertz.
    quint64 getSamplingFrequency() const { return samplingFrequency; }
    void setSamplingFrequency(quint64 value) { samplingFrequency = value; }
    TransferMode getTransferMode() const { return transferMode; }
    void setTransferMode(TransferMode value) { transferMode = value; }
    quint64 getNrOfCapturesRequested() const { return nrOfCapturesRequested; }
    void setNrOfCapturesRequested(quint64 value) { nrOfCapturesRequested = value; }
    /// As configured for the capture unit.
    quint64 getNrOfCaptures() const { return nrOfCaptures; }
    void setNrOfCaptures(quint64 value) { nrOfCaptures = value; }
    quint64 getSamplesPerCapture() const { return samplesPerCapture; }
    void setSamplesPerCapture(quint64 value) { samplesPerCapture = value; }
    bool getManualDataDownload() const { return manualDataDownload; }
    void setManualDataDownload(bool value) { manualDataDownload = value; }
    /// The samples stay raw on the appliance.
    bool getDisableWaveEncoding() const { return disableWaveEncoding; }
    void setDisableWaveEncoding(bool value) { disableWaveEncoding = value; }

    /// In samples from the start of a capture.
    qint64 getTriggerPosition() const { return triggerPosition; }
    void setTriggerPosition(qint64 value) { triggerPosition = value; }
    bool getTriggerCounterEnable() const { return triggerCounterEnable; }
    void setTriggerCounterEnable(bool value) { triggerCounterEnable = value; }
    qint32 getTriggerCounterValue() const { return triggerCounterValue; }
    void setTriggerCounterValue(qint32 value) { triggerCounterValue = value; }
    bool getTriggerCounterContiguous() const { return triggerCounterContiguous; }
    void setTriggerCounterContiguous(bool value) { triggerCounterContiguous = value; }
    bool getQualificationCounterEnable() const { return qualificationCounterEnable; }
    void setQualificationCounterEnable(bool value) { qualificationCounterEnable = value; }
    qint32 getQualificationCounterValue() const { return qualificationCounterValue; }
    void setQualificationCounterValue(qint32 value) { qualificationCounterValue = value; }
    bool getQualificationCounterContiguous() const { return qualificationCounterContiguous; }
    void setQualificationCounterContiguous(bool value) { qualificationCounterContiguous = value; }
    /// In hertz.
    quint64 getCrossTriggeringFrequency() const { return crossTriggeringFrequency; }
    void setCrossTriggeringFrequency(quint64 value) { crossTriggeringFrequency = value; }
    quint32 getTriggeringLatency() const { return triggeringLatency; }
    void setTriggeringLatency(quint32 value) { triggeringLatency = value; }

    /// The signal database that the appliance writes.
    QString getSamplesFile() const { return samplesFile; }
    void setSamplesFile(const QString &value) { samplesFile = value; }
    /// The file beside it that holds the samples as they were captured.
    QString getRawSamplesFile() const;

private:
    QList<Signal> capturedSignals;
    quint32 dataPadding = 0;
    quint64 samplingFrequency = 0;
    TransferMode transferMode = UnknownMode;
    quint64 nrOfCapturesRequested = 0;
    quint64 nrOfCaptures = 0;
    quint64 samplesPerCapture = 0;
    bool manualDataDownload = false;
    bool disableWaveEncoding = false;
    qint64 triggerPosition = 0;
    bool triggerCounterEnable = false;
    qint32 triggerCounterValue = 0;
    bool triggerCounterContiguous = false;
    bool qualificationCounterEnable = false;
    qint32 qualificationCounterValue = 0;
    bool qualificationCounterContiguous = false;
    quint64 crossTriggeringFrequency = 0;
    quint32 triggeringLatency = 0;
    QString samplesFile;
};
