#include "vendortool/steps/ip_insert.h"

#include "config/core_copy.h"
#include "foundation/results/return_messages.h"
#include "fpga/catalogue/fpga_db.h"
#include "fpga/transceivers/mgt_xil.h"
#include "vendortool/hdl/core_archive.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/hdl/probe_pins.h"
#include "vendortool/steps/instance_name.h"
#include "vendortool/steps/transceiver_pins.h"

#include <QFileInfo>
#include <QRegularExpression>

static bool ConsistsOf(const QString &text, const char *characters)
{
    return QRegularExpression(QString("\\A[%1]+\\z").arg(characters)).match(text).hasMatch();
}

/// Whether the part has this package pin, and not for a transceiver.
static bool IsOrdinaryPin(const CfgDBFpgaType &fpga, const QString &location)
{
    const FpgaFamily *const family = FpgaDb::GetInstance()->FindFamily(fpga.Family());
    const Fpga *const part = family ? family->FindFpgaByPartName(fpga.Part()) : nullptr;
    return part && std::ranges::any_of(part->NonMgtPins(),
                                       [&](const FpgaPin *pin) { return pin->Location() == location; });
}

void IPInsert::SetCfg(CoreCopy *core)
{
    cfg = core;
    linkSettings = core->coreInsertion.LinkSettings();
    captureUnits = core->coreInsertion.CaptureUnits();
    runInsertion = core->coreInsertion.RunInsertion();
}

int IPInsert::CheckCfg()
{
    if (cancelled)
        return 0;
    const std::function<int()> checks[] = {
        [this] { return CheckInstanceName(); },
        [this] { return cfg->netlistFlow ? 0 : CheckOutputFolder(); },
        [this] { return CheckUpstreamLinkCfg(); },
        [this] { return CheckDownstreamLinkCfg(); },
        [this] { return CheckRefClockCfg(); },
        [this] { return CheckUserClockCfg(); },
        [this] { return CheckCaptureCfg(false); },
        [this] { return CheckCrossTriggerCfg(); },
    };
    for (const auto &check : checks) {
        if (const int code = check())
            return code;
    }
    return 0;
}

int IPInsert::CheckInstanceName()
{
    const QString &name = runInsertion->IpInstanceName();
    if (IsValidInstanceName(name))
        return 0;
    return Refuse(MessageCode::NoInstanceName,
                  tr("\"%1\" can't name the debug core. %2").arg(name, instanceNameRule));
}

int IPInsert::CheckOutputFolder()
{
    const QString path = runInsertion->OutputFolderAbsolute();
    if (path.isEmpty())
        return Refuse(MessageCode::NoOutputFolder,
                      tr("Please choose the folder that receives the debug core's files."));
    return QFileInfo(path).isDir() ? 0 : Refuse(MessageCode::OutputFolderNotFound, path);
}

int IPInsert::CheckUpstreamLinkCfg()
{
    const CfgDBLinkSettingsUpstream &upstream = *linkSettings->UpstreamSettings();
    const CfgDBFpgaType &fpga = *linkSettings->FpgaType();
    if (upstream.NrTransceiverLinks() == 0)
        return Refuse(MessageCode::UpstreamLinkInvalid,
                      tr("Please select at least one transceiver for the upstream link."));
    if (fpga.Part().isEmpty())
        return Refuse(MessageCode::UpstreamLinkInvalid,
                      tr("The device database has no part \"%1\".").arg(fpga.GivenPart()));
    const TransceiverPins pins(*linkSettings);
    for (int lane = 0; lane < upstream.NrTransceiverLinks(); ++lane) {
        if (pins.Transmit(lane).isEmpty())
            return Refuse(MessageCode::UpstreamLinkInvalid,
                          tr("Bank \"%1\" of %2 doesn't have the selected transceivers.")
                              .arg(upstream.TransceiverBank(), fpga.Part()));
    }
    if (!ConsistsOf(upstream.MgtType(), "A-Za-z"))
        return Refuse(MessageCode::UpstreamLinkInvalid,
                      tr("\"%1\" is no transceiver type.").arg(upstream.MgtType()));
    const AdvancedTransceiverSettingsUpstream &swings = *upstream.AdvancedSettings();
    if (swings.Enabled() && swings.getInsertVio() && CoreArchive::LocalArchive().isEmpty())
        EmitLog(
            tr("This debug core has no Virtual IO for TxDiffCtrl. Its swings stay as they are configured."),
            LogMessage::Warning);
    return 0;
}

int IPInsert::CheckDownstreamLinkCfg()
{
    const CfgDBLinkSettingsDownstream &downstream = *linkSettings->DownstreamSettings();
    if (downstream.LinkType() == CfgDBLinkSettingsDownstream::TransceiverLink)
        return downstream.NrTransceiverLinks() > 0
                   ? 0
                   : Refuse(MessageCode::DownstreamLinkInvalid,
                            tr("Please select a transceiver for the downstream link."));
    if (!GoesToPackagePin(*linkSettings, "SCL"))
        return 0;
    const CfgDBFpgaType &fpga = *linkSettings->FpgaType();
    for (const auto &[wire, pin] : {std::pair("SCL", downstream.SclPin()), {"SDA", downstream.SdaPin()}}) {
        if (pin.isEmpty())
            return Refuse(MessageCode::DownstreamLinkInvalid,
                          tr("Please select a package pin for %1.").arg(wire));
        if (!IsOrdinaryPin(fpga, pin)) // the part may have been changed since
            return Refuse(MessageCode::DownstreamLinkInvalid,
                          tr("%1 has no pin \"%2\" for %3.").arg(fpga.Part(), pin, wire));
    }
    // The tool would object only after the design was changed.
    if (downstream.SclPin() == downstream.SdaPin())
        return Refuse(MessageCode::DownstreamLinkInvalid,
                      tr("SCL and SDA are both on pin %1. Please select two pins.").arg(downstream.SclPin()));
    return 0;
}

int IPInsert::CheckRefClockCfg()
{
    const CfgDBLinkSettingsRefClock &clock = *linkSettings->RefClockSettings();
    if (!(clock.Frequency() >= 1))
        return Refuse(MessageCode::RefClockInvalid, tr("The reference clock has no frequency."));
    if (const QString problem = RefClockProblem(*linkSettings); !problem.isEmpty())
        return Refuse(MessageCode::RefClockInvalid, problem);
    if (clock.LineRate() == 0 || linkSettings->DownstreamSettings()->LinkRateDivision() == 0)
        return Refuse(MessageCode::RefClockInvalid,
                      tr("Please select a line rate for the upstream and the downstream link."));
    if (TransceiverPins(*linkSettings).RefClock().isEmpty())
        return Refuse(MessageCode::RefClockInvalid,
                      tr("Bank \"%1\" has no reference clock input %2.")
                          .arg(clock.TransceiverBank(), QString::number(clock.RefClock())));
    return 0;
}

int IPInsert::CheckUserClockCfg()
{
    for (int u = 0; u < captureUnits->NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *captureUnits->CaptureUnitByIndex(u);
        if (unit.SamplingFrequency() == 0 && (unit.TimeStamping() || captureUnits->CrossTriggeringEnable()))
            return Refuse(MessageCode::NoUserClock,
                          tr("Time stamps and cross-triggering need the sampling frequency of \"%1\".")
                              .arg(unit.Name()));
        if (unit.SamplingFrequency() == 0)
            EmitLog(tr("The sampling frequency of \"%1\" is unknown, so its waves will have no times.")
                        .arg(unit.Name()),
                    LogMessage::Warning);
    }
    return 0;
}

int IPInsert::CheckCaptureCfg(bool onlyProbes)
{
    const int units = captureUnits->NrOfCaptureUnits();
    for (int u = 0; u < units && !onlyProbes; ++u) {
        CfgDBCaptureUnit &unit = *captureUnits->CaptureUnitByIndex(u);
        if (cfg->netlistFlow && unit.SamplingClock().isEmpty())
            return Refuse(MessageCode::NoSamplingClock, tr("\"%1\" has none.").arg(unit.Name()));
        // The extended-width core has no such option, whatever the unit remembers of the standard core.
        if (!unit.LinkBandwidthOptimization() || unit.IpType() == CfgDBCoreInsertion::ExtendedWidthIp)
            continue;
        unit.CalcStreamingLimits(linkSettings->UpstreamSettings()->NrTransceiverLinks(),
                                 linkSettings->RefClockSettings()->LineRate(), unit.NrOfDataProbes(),
                                 quint32(unit.SamplingFrequency()));
        CfgDBStreaming::Config proposal;
        if (!unit.GetCfgDBStreaming()->ValidConfig(true, unit.ExtendedSamplingFrequency(), &proposal))
            return Refuse(
                MessageCode::StreamingInvalid,
                tr("\"%1\" can't stream its probes with link bandwidth optimization.").arg(unit.Name()));
    }

    if (units == 0)
        return Refuse(MessageCode::DataGroupWithoutProbe, tr("The debug core has no capture unit."));
    for (int u = 0; u < units; ++u) {
        const CfgDBCaptureUnit &unit = *captureUnits->CaptureUnitByIndex(u);
        if (unit.NrOfDataGroups() == 0)
            return Refuse(MessageCode::DataGroupWithoutProbe,
                          tr("\"%1\" has no data group.").arg(unit.Name()));
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            if (const CfgDBDataGroup &group = *unit.DataGroupByIndex(g); group.NrOfProbes() == 0)
                return Refuse(MessageCode::DataGroupWithoutProbe,
                              tr("\"%1\" of \"%2\" has none.").arg(group.Name(), unit.Name()));
        }
    }
    return 0;
}

int IPInsert::CheckCrossTriggerCfg()
{
    if (captureUnits->CrossTriggeringEnable() && captureUnits->CrossTriggeringFrequency() == 0)
        return Refuse(MessageCode::NoCrossTriggerFrequency,
                      tr("Please enter it in the capture configuration."));
    return 0;
}

QList<IPInsert::RuvirConnection> IPInsert::SelectedProbes() const
{
    QList<RuvirConnection> connections;
    const QString cell = runInsertion->IndexedIpInstanceName() + '/';
    for (int u = 0; u < captureUnits->NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *captureUnits->CaptureUnitByIndex(u);
        const int triggerWidth = unit.NrOfTriggers();
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            const QString data = cell + ProbePortName(u, g, false) + '[';
            const QString trigger = cell + ProbePortName(u, g, true) + '[';
            for (const ProbePin &bit : ProbePins(*unit.DataGroupByIndex(g), triggerWidth)) {
                if (IsOnGroundedPort(bit.net))
                    continue;
                const QString index = QString::number(bit.pin) + ']';
                connections += bit.onTrigger ? RuvirConnection{bit.net, {}, trigger + index}
                                             : RuvirConnection{bit.net, data + index, {}};
            }
        }
    }
    return connections;
}

QString IPInsert::MakeErrorMessage(int code, const QString &toolText)
{
    const QString text = ReturnMessages::GetInstance()->LongMsg(code);
    return toolText == text // the link's own words
               ? text
               : text + "\n\n" + tr("%1 returned error:\n%2\n").arg("Vivado", toolText);
}
