#include "debugging/capture/cu_capture_config.h"

#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/capture_name.h"
#include "capturetypes/vantel_intf.h"
#include "config/debugging/cfg_db_design_debugging.h"
#include "config/storage/xml_attributes.h"
#include "debugging/capture/capture_request.h"
#include "debugging/capture/sent_condition.h"
#include "vendortool/ip_trigger_latency.h"

#include <QRegularExpression>

namespace
{

const QString documentKind = "f569471c-7a85-11eb-9439-0242ac130002";

/// One capture unit with its selected data group.
struct Selection {
    const CfgDBCoreInsertion &core;
    int index;
    const CfgDBCaptureUnit &unit;
    const CfgDBCaptureUnitSettings &settings;
    const CfgDBDataGroup &group;
    const CfgDBCaptureControlSettings control = settings.CaptureControlSettings()->PossibleWith(unit);
    const CfgDBTriggerSettings triggers = settings.AllDataGroupsSettings()
                                              ->DataGroupSettingsByIndex(settings.DataGroup())
                                              ->TriggerSettings()
                                              ->PossibleWith(unit);
};

/// None without a data group.
std::optional<Selection> Select(const CfgDBCoreInsertion &core, const CfgDBDesignDebugging &debugging,
                                int index)
{
    const CfgDBCaptureUnit *unit = core.CaptureUnits()->CaptureUnitByIndex(index);
    const CfgDBCaptureUnitSettings *settings = debugging.CaptureUnitSettingsByIndex(index);
    const CfgDBDataGroup *group = unit && settings ? unit->DataGroupByIndex(settings->DataGroup()) : nullptr;
    return group ? std::optional(Selection{core, index, *unit, *settings, *group}) : std::nullopt;
}

void WriteAndOrEquation(QXmlStreamWriter &xml, const QString &name, const CfgDBAndOrEquation &equation,
                        const Selection &selected)
{
    WriteElement(xml, name, [&](auto) {
        for (const SentCondition &condition : SentConditions(equation, selected.group)) {
            WriteElement(xml, "Signal", [&](auto attribute) {
                attribute("name", condition.probe->Name());
                attribute("width", condition.probe->Width());
                attribute("offset", condition.offset);
                attribute("enable", true);
                attribute("operation", int(condition.operation));
                attribute("value1", condition.value1);
                attribute("value2", condition.value2);
            });
        }
        if (const CfgDBOtherCaptureUnits &others = *equation.OtherCaptureUnits(); others.Enable()) {
            WriteElement(xml, "OtherCaptureUnits", [&](auto attribute) {
                attribute("enable", true);
                attribute("use", others.CaptureUnitEnable());
                attribute("invert", others.CaptureUnitInvert());
                attribute("sync", selected.control.OtherCaptureUnitsCommonClock());
            });
        }
    });
}

void WriteEquation(QXmlStreamWriter &xml, const QString &name, const CfgDBTriggerEquation &equation,
                   const Selection &selected)
{
    const CfgDBOutputEquation output = equation.OutputInUse();
    WriteElement(xml, name, [&](auto) {
        WriteAndOrEquation(xml, "AndEquation", *equation.AndEquation(), selected);
        WriteAndOrEquation(xml, "OrEquation", *equation.OrEquation(), selected);
        WriteElement(xml, "OutputEquation", [&](auto attribute) {
            attribute("enableAndInput", output.EnableAndInput());
            attribute("invertAndInput", output.InvertAndInput());
            attribute("enableOrInput", output.EnableOrInput());
            attribute("invertOrInput", output.InvertOrInput());
            attribute("combineWithAnd", output.CombineWithAnd());
            attribute("invertCombined", output.InvertCombined());
            attribute("maskWithQualification", output.MaskWithQualification());
        });
    });
}

void WriteDataGroupSettings(QXmlStreamWriter &xml, const Selection &selected)
{
    WriteElement(xml, "DataGroupSettings", [&](auto attribute) {
        attribute("index", selected.settings.DataGroup());
        attribute("nrOfDataGroups", selected.settings.AllDataGroupsSettings()->NrDataGroupsSettings());
        WriteElement(xml, "TriggerSettings", [&](auto) {
            WriteEquation(xml, "TriggerEquation", *selected.triggers.TriggerEquation(), selected);
            WriteEquation(xml, "QualificationEquation", *selected.triggers.QualificationEquation(), selected);
        });
    });
}

void WriteCaptureControlSettings(QXmlStreamWriter &xml, const Selection &selected)
{
    const CfgDBCaptureControlSettings &control = selected.control;
    WriteElement(xml, "CaptureControlSettings", [&](auto) {
        WriteElement(xml, "Data", [&](auto attribute) {
            attribute("transferMode", control.TransferMode() + 1);
            attribute("nrOfCaptures", control.NrOfSegments());
            attribute("samplesPerCapture", control.SamplesPerSegment());
            attribute("crossTriggering", int(control.CrossTriggerMode()));
            attribute("crossTriggeringFrequency", selected.core.CaptureUnits()->CrossTriggeringFrequency());
        });
        WriteElement(xml, "TriggerAndQualification", [&](auto attribute) {
            attribute("triggerPosition", control.TriggerPosition());
            attribute("otherCaptureUnitsCommonClock", control.OtherCaptureUnitsCommonClock());
            attribute("triggerCounterEnable", control.TriggerCounterEnable());
            attribute("triggerCounterValue", control.TriggerCounterValue());
            attribute("triggerCounterContiguous", control.TriggerCounterContiguous());
            attribute("qualificationCounterEnable", control.QualificationCounterEnable());
            attribute("qualificationCounterValue", control.QualificationCounterValue());
            attribute("qualificationCounterContiguous", control.QualificationCounterContiguous());
            attribute("triggerDelay", control.TriggerDelay());
        });
    });
}

QByteArray MakeDocument(const Selection &selected)
{
    const CfgDBCaptureUnit &unit = selected.unit;
    QByteArray text;
    QXmlStreamWriter xml(&text);
    xml.setAutoFormatting(true);
    xml.setAutoFormattingIndent(1);
    WriteElement(xml, "CaptureCfg", [&](auto attribute) {
        attribute("id", documentKind);
        WriteElement(xml, "CaptureUnitConfig", [&](auto attribute) {
            attribute("ipType", int(selected.core.IpType()));
            attribute("nrOfCaptureUnits", selected.core.CaptureUnits()->NrOfCaptureUnits());
            attribute("nrOfTriggerUnits", unit.CanQualify() ? 2 : 1);
            attribute("triggerUnitType", int(unit.TriggerUnitType()));
            attribute("counterWidth", unit.CounterWidth());
            attribute("storageQualification", unit.CanQualify());
            attribute("index", selected.index);
            attribute("fifoDepth", unit.FifoDepth());
            attribute("nrOfProbes", unit.NrOfDataProbes());
            attribute("nrOfTriggers", unit.NrOfTriggers());
            attribute("timeStamping", unit.TimeStamping());
            attribute("lostTriggers", unit.LostTriggers());
            WriteDataGroupSettings(xml, selected);
            WriteCaptureControlSettings(xml, selected);
        });
    });
    return text.trimmed() + '\n'; // the writer begins with an empty line
}

CaptureConfigVantel MakeVantelConfig(const Selection &selected)
{
    CaptureConfigVantel summary;
    int width = 0;
    for (const CfgDBCaptureUnitSignal *signal : selected.group.AllProbes()) {
        summary.AddSignal({signal->Ruvir()->Name(), quint32(signal->Ruvir()->Width()), signal->IsTrigger()});
        width += signal->Ruvir()->Width();
    }
    summary.setNrOfCaptures(selected.control.NrOfSegments());
    summary.setManualDataDownload(selected.control.ManualDataDownload());
    summary.setDisableWaveEncoding(selected.control.DisableWaveEncoding());
    summary.setTriggerPosition(qint64(selected.control.TriggerPosition()));
    summary.setDataPadding(quint32(selected.unit.NrOfDataProbes() - width));
    summary.setSamplingFrequency(selected.unit.SamplingFrequency());
    summary.setCrossTriggeringFrequency(selected.core.CaptureUnits()->CrossTriggeringFrequency());
    summary.setTriggeringLatency(IPTriggerLatency::getTriggerLatency(selected.unit, selected.core.IpType()));
    summary.setSamplesFile(CaptureBaseName(selected.index, selected.settings.DataGroup()) + ".sdf");
    return summary;
}

} // namespace

QString CuCaptureConfig::Settings(int captureUnitIndex, int dataGroup) const
{
    const std::optional<Selection> selected = Select(*core, *debugging, captureUnitIndex);
    if (!selected || selected->settings.DataGroup() != dataGroup)
        return {};
    static const QRegularExpression names(" name=\"[^\"]*\"");
    return QString(MakeDocument(*selected)).remove(names);
}

ZemRes CuCaptureConfig::Write(const CaptureTarget &target) const
{
    struct Message {
        CaptureTarget unit;
        QByteArray document;
        CaptureConfigVantel summary;
    };
    QList<Message> messages; // first all of them: the project may go while the appliance is asked
    ZemRes result;
    for (const int index : CaptureUnitsOf(target)) {
        const std::optional<Selection> selected = Select(*core, *debugging, index);
        if (!selected) {
            result.AddErr(QString("Capture unit %1 has no data group to capture from.").arg(index),
                          ZemResErr::Error, true);
            continue;
        }
        QString clash = ClashingRanges(*selected->triggers.TriggerEquation(), selected->group);
        if (clash.isEmpty())
            clash = ClashingRanges(*selected->triggers.QualificationEquation(), selected->group);
        if (!clash.isEmpty()) {
            result.AddErr("Capture units do not support concurrent range operators.\n" + clash,
                          ZemResErr::Error, true);
            continue;
        }
        messages.append({TargetOfUnit(target, index), MakeDocument(*selected), MakeVantelConfig(*selected)});
    }
    vantelIntf->WaitFor([&] {
        for (const Message &message : std::as_const(messages))
            result += vantelIntf->SetCaptureConfig(message.unit, message.document, &message.summary);
    });
    return result;
}
