#include "vendortool/hdl/ip_gen_vhdl.h"

#include "config/core_copy.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/return_messages.h"
#include "vendortool/hdl/core_archive.h"
#include "vendortool/hdl/port_texts.h"
#include "vendortool/hdl/template_file.h"

namespace
{

/// What follows the instance name in each flow; a template without it is deleted.
constexpr struct {
    const char *name;
    const char *inNetlistFlow;
    const char *inRtlFlow;
} versalTemplates[] = {
    {"zmi_gt_wrapper_x.vhd", "_gt_wrapper_x.vhd", "_gt_wrapper_x.vhd"},
    {"zmi_gt_wrapper_x.v", "_gt_wrapper_x.v", "_gt_wrapper_x.v"},
    {"zmi_core_wrapper_x.vhd", "_core_wrapper_x.vhd", "_core_wrapper_x.vhd"},
    {"zmi_core_dummy_x.vhd", "_core_dummy_x.vhd", nullptr},
    {"zmi_core_dummy_x.v", "_core_dummy_x.v", nullptr},
    {"zmi_wrapper_netlist_x.vhd", "_wrapper_x.vhd", nullptr},
    {"zmi_wrapper_netlist_x.v", "_wrapper_x.v", nullptr},
    {"zmi_wrapper_rtl_x.vhd", nullptr, "_wrapper_x.vhd"},
    {"zmi_wrapper_rtl_x.v", nullptr, "_wrapper_x.v"},
};

QString Declarations(const QList<CorePort> &ports, int indent)
{
    return JoinLines(VhdlDeclarations(ports), indent, ";", ";");
}

QString Associations(const QList<CorePort> &ports, int indent)
{
    QStringList lines;
    for (const CorePort &port : ports)
        lines += InColumn(port.name) + "=> " + port.name;
    return JoinLines(lines, indent, ",", ",");
}

QString Assignments(const QList<CorePort> &ports, int indent)
{
    QStringList lines;
    for (const CorePort &port : ports) {
        lines += port.direction == CorePort::In ? InColumn(port.inside) + "<= " + port.name
                                                : InColumn(port.name) + "<= " + port.inside;
    }
    return JoinLines(lines, indent, ";", ";");
}

} // namespace

const CfgDBCaptureUnits &IPGenVhdl::Units() const { return *cfg->coreInsertion.CaptureUnits(); }

void IPGenVhdl::SetOutputDir(const QString &path)
{
    folder = path;
    sourceFolder = path + "/src";
}

int IPGenVhdl::UnzipIP(const QString &archive)
{
    if (const QString local = CoreArchive::LocalArchive(); !local.isEmpty())
        emit SetStatusMessage(FlowStep::ConfigureCore, tr("Used local zip file : %1").arg(local));
    const CoreArchive templates(archive);
    return templates.ExtractTo(sourceFolder)
               ? 0
               : Fail(MessageCode::CoreSourcesNotExtracted, false, templates.Problem());
}

int IPGenVhdl::RenameVhdlWrapperFiles()
{
    if (!cfg->coreInsertion.LinkSettings()->FpgaType()->IsVersal())
        return 0;
    const auto fail = [this](const QString &text, int code) {
        EmitLog(text + ReturnMessages::GetInstance()->MsgId(code), LogMessage::Error);
        return code;
    };
    const QString versal = sourceFolder + "/versal/";
    for (const auto &file : versalTemplates) {
        const QString path = versal + file.name;
        const char *ending = cfg->netlistFlow ? file.inNetlistFlow : file.inRtlFlow;
        if (!ending) {
            if (!QFile::remove(path))
                return fail(tr("Failed to delete IP source file '%1'.").arg(path),
                            MessageCode::SourceFileNotDeleted);
            continue;
        }
        // Unlike QFile's, this one replaces what an earlier run has left.
        const QString renamed = versal + cfg->coreInsertion.RunInsertion()->IpInstanceName() + ending;
        if (std::rename(QFile::encodeName(path), QFile::encodeName(renamed)) != 0)
            return fail(tr("Failed to rename IP source file '%1'.").arg(path),
                        MessageCode::SourceFileNotRenamed);
    }
    return 0;
}

int IPGenVhdl::FillTemplate(const QString &path, int unreadable, int unwritable, const TagValues &values,
                            const QStringList &sectionsToRemove)
{
    const std::optional<QByteArray> text = TakeTemplate(sourceFolder + '/' + path);
    if (!text)
        return Fail(unreadable, false, path);
    QStringList lines = QString::fromUtf8(ReplaceTemplate(*text, values)).split('\n');
    for (const QString &marker : sectionsToRemove)
        RemoveSection(marker, lines);
    const QString filled = FilledName(path);
    return ReplaceFile(sourceFolder + '/' + filled, lines.join('\n').toUtf8())
               ? 0
               : Fail(unwritable, false, filled);
}

int IPGenVhdl::ConfigVhdlWrapperFile(const QString &path)
{
    const CfgDBRunInsertion &run = *cfg->coreInsertion.RunInsertion();
    return FillTemplate(path, MessageCode::TopLevelNotRead, MessageCode::TopLevelNotWritten,
                        {{"InstanceName", run.IpInstanceName()},
                         {"EntityName", run.IpWrapperName()},
                         {"TriggerAndDataEntity", MakeTriggerAndDataEntity(6)},
                         {"CrossTriggerEntity", MakeCrossTriggerEntity(6)},
                         {"TriggerAndDataInstance", MakeTriggerAndDataInstanceConnections(9)},
                         {"CrossTriggerInstance", MakeCrossTriggerInstanceConnections(9)},
                         {"BufferAttributes", MakeBufferAttributes(3)},
                         {"CrossTriggerTimeClkBufferType", MakeCrossTriggerTimeClkBufferType(3)},
                         {"Connections", MakeToplevelConnections(3)},
                         {"CrossTriggerConnections", MakeToplevelCrossTriggerConnections(3)},
                         {"TriggerAndDataComponent", MakeTriggerAndDataEntity(9)},
                         {"CrossTriggerComponent", MakeCrossTriggerEntity(9)}});
}

int IPGenVhdl::ConfigVhdlCfgPackageFile()
{
    TagValues values;
    SetLinkParameters(values);
    SetUnitParameters(values);
    return FillTemplate("zmi_cfg_pkg_x.vhd", MessageCode::ConfigPackageNotRead,
                        MessageCode::ConfigPackageNotWritten, values);
}

void IPGenVhdl::SetLinkParameters(TagValues &package)
{
    const CfgDBLinkSettings &link = *cfg->coreInsertion.LinkSettings();
    const CfgDBLinkSettingsDownstream &downstream = *link.DownstreamSettings();
    const quint64 rate = link.RefClockSettings()->LineRate();
    const quint64 rxRate = rate / std::max(1u, downstream.LinkRateDivision());
    package["RefClkShared"] = "0";
    package["LinkWidth"] = Decimal(link.UpstreamSettings()->NrTransceiverLinks());
    package["GtDataWidth"] = Decimal(link.UpstreamSettings()->MgtUserDataWidth(rate));
    package["GtRxDataWidth"] = Decimal(downstream.MgtUserDataWidth(rxRate));
    package["FullDuplex"] = Decimal(downstream.LinkType() == CfgDBLinkSettingsDownstream::TransceiverLink);
}

void IPGenVhdl::SetUnitParameters(TagValues &package) const
{
    // By name, since VHDL has no other way to write a list of one.
    const auto byUnit = [this](auto value) {
        QStringList items;
        for (int u = 0; u < Units().NrOfCaptureUnits(); ++u)
            items += QString("%1 => %2").arg(u).arg(std::invoke(value, *Units().CaptureUnitByIndex(u)));
        return '(' + items.join(", ") + ')';
    };
    package["IpType"] = Decimal(cfg->coreInsertion.IpType());
    package["CrossTriggering"] = Decimal(Units().CrossTriggeringEnable());
    package["NrOfCaptureUnits"] = Decimal(Units().NrOfCaptureUnits());
    package["NrOfDataGroups"] = byUnit(&CfgDBCaptureUnit::NrOfDataGroups);
    package["TriggerWidths"] = byUnit(TrigPortWidth);
    package["DataWidths"] = byUnit(DataPortWidth);
    package["FifoDepths"] = byUnit(&CfgDBCaptureUnit::FifoDepth);
    package["NrOfPipes"] = byUnit(&CfgDBCaptureUnit::NrOfPipes);
}

QString IPGenVhdl::MakeTriggerAndDataEntity(int indent) const
{
    return Declarations(TriggerAndDataPorts(Units()), indent);
}

QString IPGenVhdl::MakeCrossTriggerEntity(int indent) const
{
    return Declarations(CrossTriggerPorts(Units()), indent);
}

QString IPGenVhdl::MakeTriggerAndDataInstanceConnections(int indent) const
{
    return Associations(TriggerAndDataPorts(Units()), indent);
}

QString IPGenVhdl::MakeCrossTriggerInstanceConnections(int indent) const
{
    return Associations(CrossTriggerPorts(Units()), indent);
}

QString IPGenVhdl::MakeToplevelConnections(int indent) const
{
    return Assignments(TriggerAndDataPorts(Units()), indent);
}

QString IPGenVhdl::MakeToplevelCrossTriggerConnections(int indent) const
{
    return Assignments(CrossTriggerPorts(Units()), indent);
}

QString IPGenVhdl::MakeCrossTriggerTimeClkBufferType(int indent) const
{
    if (!Units().CrossTriggeringEnable())
        return {};
    return PadSpaces("attribute clock_buffer_type of timeClk_in ", 48, indent) + ": signal is \"NONE\";";
}

int IPGenVhdl::CalcRxLinkIndex(int &index) const
{
    const CfgDBLinkSettings &link = *cfg->coreInsertion.LinkSettings();
    index = 0;
    if (link.DownstreamSettings()->LinkType() != CfgDBLinkSettingsDownstream::TransceiverLink)
        return 0;
    const QList<bool> upstream = link.UpstreamSettings()->TransceiverEnable();
    const int lane = int(link.DownstreamSettings()->TransceiverEnable().indexOf(true));
    if (!upstream.value(lane)) {
        index = std::max(lane, 0);
        return MessageCode::ReceiverWithoutTransmitter;
    }
    index = int(upstream.first(lane).count(true));
    return 0;
}

void IPGenVhdl::RemoveSection(const QString &marker, QStringList &lines)
{
    QStringList kept;
    bool inside = false;
    for (const QString &line : std::as_const(lines)) {
        if (line.contains(marker))
            inside = !inside;
        else if (!inside)
            kept += line;
    }
    lines = kept;
}

void IPGenVhdl::KeepSection(const QString &marker, QStringList &lines)
{
    lines.removeIf([&](const QString &line) { return line.contains(marker); });
}

QString IPGenVhdl::PadSpaces(const QString &text, int width, int indent)
{
    return QString(indent, ' ') + text.leftJustified(width);
}

void IPGenVhdl::RemoveLastCarriageReturn(QString &text)
{
    if (text.endsWith('\n'))
        text.chop(1);
}
