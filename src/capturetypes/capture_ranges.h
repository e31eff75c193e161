#pragma once

#include "capturetypes/capture_config_vantel.h"

/// The question to the appliance which settings a capture may have, given those that it has now.
class CaptureRangesRequest
{
public:
    /// The project's kind of debug core.
    quint32 getIpType() const { return ipType; }
    void setIpType(quint32 value) { ipType = value; }
    /// In bits.
    quint32 getSampleWidth() const { return sampleWidth; }
    void setSampleWidth(quint32 value) { sampleWidth = value; }
    /// The depth of the capture unit's FIFO.
    quint32 getIpMemory() const { return ipMemory; }
    void setIpMemory(quint32 value) { ipMemory = value; }

    CaptureConfigVantel::TransferMode getTransferType() const { return transferType; }
    void setTransferType(CaptureConfigVantel::TransferMode value) { transferType = value; }
    bool getTransferTypeChanged() const { return transferTypeChanged; }
    void setTransferTypeChanged(bool value) { transferTypeChanged = value; }
    quint64 getNrOfCaptures() const { return nrOfCaptures; }
    void setNrOfCaptures(quint64 value) { nrOfCaptures = value; }
    bool getNrOfCapturesChanged() const { return nrOfCapturesChanged; }
    void setNrOfCapturesChanged(bool value) { nrOfCapturesChanged = value; }
    quint64 getSamplesPerCapture() const { return samplesPerCapture; }
    void setSamplesPerCapture(quint64 value) { samplesPerCapture = value; }
    bool getSamplesPerCaptureChanged() const { return samplesPerCaptureChanged; }
    void setSamplesPerCaptureChanged(bool value) { samplesPerCaptureChanged = value; }
    quint64 getTriggerPosition() const { return triggerPosition; }
    void setTriggerPosition(quint64 value) { triggerPosition = value; }
    bool getTriggerPositionChanged() const { return triggerPositionChanged; }
    void setTriggerPositionChanged(bool value) { triggerPositionChanged = value; }

private:
    quint32 ipType = 0;
    quint32 sampleWidth = 0;
    quint32 ipMemory = 0;
    CaptureConfigVantel::TransferMode transferType = CaptureConfigVantel::Burst;
    bool transferTypeChanged = false;
    quint64 nrOfCaptures = 0;
    bool nrOfCapturesChanged = false;
    quint64 samplesPerCapture = 0;
    bool samplesPerCaptureChanged = false;
    quint64 triggerPosition = 0;
    bool triggerPositionChanged = false;
};

/// The answer: for each setting its limits, and the value that the appliance will use.
class CaptureRangesReply
{
public:
    bool getSuccess() const { return success; }
    void setSuccess(bool value) { success = value; }

    quint64 getNrOfCapturesRangeMin() const { return nrOfCapturesRangeMin; }
    void setNrOfCapturesRangeMin(quint64 value) { nrOfCapturesRangeMin = value; }
    quint64 getNrOfCapturesRangeMax() const { return nrOfCapturesRangeMax; }
    void setNrOfCapturesRangeMax(quint64 value) { nrOfCapturesRangeMax = value; }
    quint64 getNrOfCaptures() const { return nrOfCaptures; }
    void setNrOfCaptures(quint64 value) { nrOfCaptures = value; }

    // A stream may have any length within the range, a burst only one from the list.
    quint64 getSamplesPerCaptureRangeMin() const { return samplesPerCaptureRangeMin; }
    void setSamplesPerCaptureRangeMin(quint64 value) { samplesPerCaptureRangeMin = value; }
    quint64 getSamplesPerCaptureRangeMax() const { return samplesPerCaptureRangeMax; }
    void setSamplesPerCaptureRangeMax(quint64 value) { samplesPerCaptureRangeMax = value; }
    QList<quint64> getSamplesPerCaptureList() const { return samplesPerCaptureList; }
    void setSamplesPerCaptureList(const QList<quint64> &value) { samplesPerCaptureList = value; }
    quint64 getSamplesPerCapture() const { return samplesPerCapture; }
    void setSamplesPerCapture(quint64 value) { samplesPerCapture = value; }

    quint64 getTriggerPositionRangeMin() const { return triggerPositionRangeMin; }
    void setTriggerPositionRangeMin(quint64 value) { triggerPositionRangeMin = value; }
    quint64 getTriggerPositionRangeMax() const { return triggerPositionRangeMax; }
    void setTriggerPositionRangeMax(quint64 value) { triggerPositionRangeMax = value; }
    quint64 getTriggerPosition() const { return triggerPosition; }
    void setTriggerPosition(quint64 value) { triggerPosition = value; }

private:
    bool success = false;
    quint64 nrOfCapturesRangeMin = 0;
    quint64 nrOfCapturesRangeMax = 0;
    quint64 nrOfCaptures = 0;
    quint64 samplesPerCaptureRangeMin = 0;
    quint64 samplesPerCaptureRangeMax = 0;
    QList<quint64> samplesPerCaptureList;
    quint64 samplesPerCapture = 0;
    quint64 triggerPositionRangeMin = 0;
    quint64 triggerPositionRangeMax = 0;
    quint64 triggerPosition = 0;
};
