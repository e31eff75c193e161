#include "vendortool/steps/ip_constraints.h"

#include "config/core_copy.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/message_code.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"
#include "vendortool/steps/transceiver_pins.h"

QString IPConstraints::PinoutFileName(const CoreCopy &core)
{
    return core.coreInsertion.RunInsertion()->IpWrapperName() + "_pinout.xdc";
}

int IPConstraints::Start()
{
    BeginStep(FlowStep::GenerateConstraints);
    EmitLog(tr("Generating constraints..."));
    const int code = WritePinout();
    return EndStep(code != 0 ? code : Apply());
}

int IPConstraints::WritePinout()
{
    if (const int code = CreatePinoutFile())
        return code;
    GenerateI2CPinout();
    const int code = GenerateMGTPinout(true);
    const int closed = ClosePinoutFile();
    return code != 0 ? code : closed;
}

int IPConstraints::Apply()
{
    const bool inDesign = cfg->netlistFlow;
    // The command takes a list of files.
    const QString read = "read_xdc -no_add " + TclWord(TclListItem(folder + '/' + PinoutFileName(*cfg)));
    QString reply;
    const int code = inDesign && vivadoIntf->SendCmd(read, &reply) != 0 ? MessageCode::PinoutNotAssigned
                                                                        : GenerateTiming();
    if (code == 0)
        return 0;
    return Fail(code, true,
                inDesign ? vivadoIntf->GetLastCommand() + '\n' + vivadoIntf->GetLastErrorMessage()
                         : QString());
}

int IPConstraints::CreatePinoutFile()
{
    pinout = QString("# The package pins of the debug core %1.\n")
                 .arg(cfg->coreInsertion.RunInsertion()->IpInstanceName());
    pinoutFile = std::make_unique<QSaveFile>(folder + '/' + PinoutFileName(*cfg));
    if (pinoutFile->open(QIODevice::WriteOnly))
        return 0;
    return Fail(MessageCode::PinoutNotCreated, true, std::exchange(pinoutFile, {})->errorString());
}

int IPConstraints::ClosePinoutFile()
{
    const std::unique_ptr<QSaveFile> file = std::move(pinoutFile);
    if (!file) // that failure has been logged
        return MessageCode::PinoutNotCreated;
    const QByteArray bytes = pinout.toUtf8();
    if (file->write(bytes) == bytes.size() && file->flush() && file->commit())
        return 0;
    return Fail(MessageCode::PinoutNotCreated, true, WriteError(*file));
}

void IPConstraints::GenerateI2CPinout()
{
    if (!GoesToPackagePin(*cfg->coreInsertion.LinkSettings(), "SCL"))
        return;
    const CfgDBLinkSettingsDownstream &i2c = *cfg->coreInsertion.LinkSettings()->DownstreamSettings();
    const QString scl = DesignPortName(*cfg, "SCL");
    const QString sda = DesignPortName(*cfg, "SDA");
    pinout += "\n# I2C\n" + MakePinLocation(i2c.SclPin(), scl) + MakeIoStandard(scl, i2c.SclTypeName()) +
              MakePinLocation(i2c.SdaPin(), sda) + MakeIoStandard(sda, i2c.SdaTypeName());
}

int IPConstraints::GenerateMGTPinout(bool withClock)
{
    const CfgDBLinkSettings &link = *cfg->coreInsertion.LinkSettings();
    const TransceiverPins pins(link);
    QTextStream stream(&pinout);
    QStringList withoutPin;
    const auto placePair = [&](const QString &pair, int bit, auto pinOfLeg) {
        for (const auto leg : {TransceiverPins::Positive, TransceiverPins::Negative}) {
            const QString port =
                DesignPortName(*cfg, pair + (leg == TransceiverPins::Positive ? "_p" : "_n"), bit);
            if (pinOfLeg(leg).isEmpty())
                withoutPin += port;
            stream << MakePinLocation(pinOfLeg(leg), port);
        }
    };

    stream << "\n# Transceivers\n";
    for (int lane = 0; lane < link.UpstreamSettings()->NrTransceiverLinks(); ++lane)
        placePair("gt_TX", lane, [&](auto leg) { return pins.Transmit(lane, leg); });
    placePair("gt_RX", -1, [&](auto leg) { return pins.Receive(leg); });
    if (withClock) {
        stream << "\n# Reference clock\n";
        placePair("gt_RefClk", -1, [&](auto leg) { return pins.RefClock(leg); });
        const QString period = QString::number(1e9 / link.RefClockSettings()->Frequency(), 'g', 4);
        for (const char *leg : {"gt_RefClk_p", "gt_RefClk_n"})
            MakeMiscClkConstraints(&stream, DesignPortName(*cfg, leg), period);
    }
    if (withoutPin.isEmpty())
        return 0;
    pinoutFile.reset();
    return Fail(MessageCode::PinoutNotCreated, true,
                tr("The part has no pin for %1.").arg(withoutPin.join(", ")));
}
