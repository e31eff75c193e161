#pragma once

#include "config/storage/copy_rules.h"

#include <QtGlobal>

class CfgDBCaptureUnit;
class XmlElement;
class QXmlStreamWriter;

/// How a capture unit captures.
class CfgDBCaptureControlSettings
{
public:
    enum TransferModes : quint32 { Burst = 0, Stream = 1 };
    enum CrossTriggering : qint32 { Master = 0, Slave = 1, PassThrough = 2 };

    /// The appliance's memory for the unit, in bytes. To share it out is no edit.
    void SetCaptureMemory(quint64 bytes) { captureMemory = bytes; }
    quint64 CaptureMemory() const { return captureMemory; }

    void SetTransferMode(quint32 mode) { transferMode = mode; }
    quint32 TransferMode() const { return transferMode; }
    /// The number of captures.
    void SetNrOfSegments(quint64 count) { nrOfSegments = count; }
    quint64 NrOfSegments() const { return nrOfSegments; }
    void SetSamplesPerSegmentBurst(quint64 count) { samplesPerSegmentBurst = count; }
    quint64 SamplesPerSegmentBurst() const { return samplesPerSegmentBurst; }
    void SetSamplesPerSegmentStream(quint64 count) { samplesPerSegmentStream = count; }
    quint64 SamplesPerSegmentStream() const { return samplesPerSegmentStream; }
    /// Those of the present transfer mode.
    void SetSamplesPerSegment(quint64 count)
    {
        (transferMode == Burst ? samplesPerSegmentBurst : samplesPerSegmentStream) = count;
    }
    quint64 SamplesPerSegment() const
    {
        return transferMode == Burst ? samplesPerSegmentBurst : samplesPerSegmentStream;
    }
    void SetManualDataDownload(bool value) { manualDataDownload = value; }
    bool ManualDataDownload() const { return manualDataDownload; }
    void SetDisableWaveEncoding(bool value) { disableWaveEncoding = value; }
    bool DisableWaveEncoding() const { return disableWaveEncoding; }

    /// The trigger's sample within a capture.
    void SetTriggerPosition(quint64 sample) { triggerPosition = sample; }
    quint64 TriggerPosition() const { return triggerPosition; }
    void SetTriggerDelay(int delay) { triggerDelay = delay; }
    int TriggerDelay() const { return triggerDelay; }
    /// One bit for each capture unit's index.
    void SetOtherCaptureUnitsCommonClock(int mask) { otherCaptureUnitsCommonClock = mask; }
    int OtherCaptureUnitsCommonClock() const { return otherCaptureUnitsCommonClock; }
    void SetTriggerCounterEnable(bool value) { triggerCounterEnable = value; }
    bool TriggerCounterEnable() const { return triggerCounterEnable; }
    void SetTriggerCounterValue(int value) { triggerCounterValue = value; }
    int TriggerCounterValue() const { return triggerCounterValue; }
    void SetTriggerCounterContiguous(bool value) { triggerCounterContiguous = value; }
    bool TriggerCounterContiguous() const { return triggerCounterContiguous; }
    void SetQualificationCounterEnable(bool value) { qualificationCounterEnable = value; }
    bool QualificationCounterEnable() const { return qualificationCounterEnable; }
    void SetQualificationCounterValue(int value) { qualificationCounterValue = value; }
    int QualificationCounterValue() const { return qualificationCounterValue; }
    void SetQualificationCounterContiguous(bool value) { qualificationCounterContiguous = value; }
    bool QualificationCounterContiguous() const { return qualificationCounterContiguous; }
    void SetCrossTriggerMode(CrossTriggering mode) { crossTriggerMode = mode; }
    CrossTriggering CrossTriggerMode() const { return crossTriggerMode; }

    /// For an export after each capture, which nothing makes: these three are only kept, and told to scripts.
    void SetEnableAutoExport(bool value) { enableAutoExport = value; }
    bool EnableAutoExport() const { return enableAutoExport; }
    /// The number of an ExportFileFormat, see export_choices.h.
    void SetFileFormat(int format) { fileFormat = format; }
    int FileFormat() const { return fileFormat; }
    /// The number of an ExportRadix.
    void SetRadix(int value) { radix = value; }
    int Radix() const { return radix; }

    /// What the unit's core can do of this. The rest waits in the project for a core that can.
    CfgDBCaptureControlSettings PossibleWith(const CfgDBCaptureUnit &unit) const;

    bool operator==(const CfgDBCaptureControlSettings &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element);

private:
    static void VisitAttributes(auto attribute, auto &settings);
    static void VisitAutoExport(auto attribute, auto &settings);

    NotCompared<quint64> captureMemory;
    quint32 transferMode = Burst;
    quint64 nrOfSegments = 1;
    quint64 samplesPerSegmentBurst = 32;
    quint64 samplesPerSegmentStream = 32;
    bool manualDataDownload = false;
    bool disableWaveEncoding = false;
    quint64 triggerPosition = 8;
    quint32 triggerDelay = 0;
    int otherCaptureUnitsCommonClock = 0;
    bool triggerCounterEnable = false;
    int triggerCounterValue = 1;
    bool triggerCounterContiguous = false;
    bool qualificationCounterEnable = false;
    int qualificationCounterValue = 1;
    bool qualificationCounterContiguous = false;
    CrossTriggering crossTriggerMode = PassThrough;
    bool enableAutoExport = false;
    int fileFormat = 0;
    int radix = 1;
};
