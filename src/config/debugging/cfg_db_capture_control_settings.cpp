#include "config/debugging/cfg_db_capture_control_settings.h"

#include "config/captureunits/cfg_db_capture_unit.h"
#include "config/insertion/cfg_db_core_insertion.h"
#include "config/storage/xml_attributes.h"

CfgDBCaptureControlSettings CfgDBCaptureControlSettings::PossibleWith(const CfgDBCaptureUnit &unit) const
{
    const int highest = unit.HighestCount();
    CfgDBCaptureControlSettings possible = *this;
    if (unit.IpType() == CfgDBCoreInsertion::ExtendedWidthIp)
        possible.transferMode = Stream;
    possible.triggerCounterEnable &= highest > 0;
    possible.qualificationCounterEnable &= highest > 0 && unit.CanQualify();
    for (int *count : {&possible.triggerCounterValue, &possible.qualificationCounterValue})
        *count = std::clamp(*count, 1, std::max(highest, 1));
    return possible;
}

void CfgDBCaptureControlSettings::VisitAttributes(auto attribute, auto &settings)
{
    attribute("CaptureMemory", *settings.captureMemory);
    attribute("TransferMode", settings.transferMode);
    attribute("NumberOfSegments", settings.nrOfSegments);
    attribute("SamplesPerSegmentBurst", settings.samplesPerSegmentBurst);
    attribute("SamplesPerSegmentStream", settings.samplesPerSegmentStream);
    attribute("ManualDataDownload", settings.manualDataDownload, KeepWhenMissing);
    attribute("DisableWaveEncoding", settings.disableWaveEncoding, KeepWhenMissing);
    attribute("TriggerPosition", settings.triggerPosition);
    attribute("TriggerDelay", settings.triggerDelay, LeaveOutWhenZero);
    attribute("OtherCaptureUnitsCommonClock", settings.otherCaptureUnitsCommonClock);
    attribute("TriggerCounterEnable", settings.triggerCounterEnable);
    attribute("TriggerCounterValue", settings.triggerCounterValue);
    attribute("TriggerCounterContiguous", settings.triggerCounterContiguous);
    attribute("QualificationCounterEnable", settings.qualificationCounterEnable);
    attribute("QualificationCounterValue", settings.qualificationCounterValue);
    attribute("QualificationCounterContiguous", settings.qualificationCounterContiguous);
    attribute("CrossTriggering", settings.crossTriggerMode, KeepWhenMissing);
}

void CfgDBCaptureControlSettings::VisitAutoExport(auto attribute, auto &settings)
{
    attribute("Enable", settings.enableAutoExport, KeepWhenMissing);
    attribute("FileFormat", settings.fileFormat, KeepWhenMissing);
    attribute("Radix", settings.radix, KeepWhenMissing);
}

void CfgDBCaptureControlSettings::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "CaptureUnit", [&](auto attribute) {
        VisitAttributes(attribute, *this);
        WriteElement(xml, "AutoExport", [&](auto attribute) { VisitAutoExport(attribute, *this); });
    });
}

void CfgDBCaptureControlSettings::DocToCfg(const XmlElement &element)
{
    crossTriggerMode = PassThrough; // what a file without the attribute means
    VisitAttributes(AttributeReader(element), *this);
    if (samplesPerSegmentBurst == 0)
        samplesPerSegmentBurst = 32;
    if (samplesPerSegmentStream == 0)
        samplesPerSegmentStream = 2048;
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "AutoExport")
            VisitAutoExport(AttributeReader(child), *this);
    }
}
