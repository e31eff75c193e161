#include "insertion/link/link_offer.h"

#include "config/link/cfg_db_link_settings.h"
#include "fpga/catalogue/fpga_db.h"
#include "fpga/catalogue/frequency_units.h"
#include "fpga/catalogue/mgt_kinds.h"
#include "fpga/transceivers/mgt_xil.h"
#include "insertion/link/clocking.h"

namespace
{
enum PinType { Transmit = 0, Receive = 1, RefClock = 2 };

QStringList PositivePins(const Fpga &part, const QString &bank, PinType type)
{
    QStringList pins(type == RefClock ? 2 : 4);
    const FpgaQuad *const quad = part.FindQuad(bank);
    for (int index = 0; quad && index < pins.size(); ++index) {
        if (const FpgaPinMgt *pin = quad->GetPin(type, index, 0))
            pins[index] = pin->Location();
    }
    return pins;
}

void FitLanes(CfgDBLinkSettings &link, LinkOffer &offer)
{
    CfgDBLinkSettingsUpstream &up = *link.UpstreamSettings();
    CfgDBLinkSettingsDownstream &down = *link.DownstreamSettings();
    offer.banks = offer.part->QuadBanks();
    if (offer.banks.isEmpty())
        return;
    if (!offer.banks.contains(up.TransceiverBank()))
        up.SetTransceiverBank(offer.banks.first());
    down.SetTransceiverBank(up.TransceiverBank());
    offer.transmitPins = PositivePins(*offer.part, up.TransceiverBank(), Transmit);
    offer.receivePins = PositivePins(*offer.part, up.TransceiverBank(), Receive);

    QString type;
    bool receives = false; // the highest lane wins
    for (int lane = CfgDBTransceiverLink::laneCount - 1; lane >= 0; --lane) {
        if (offer.transmitPins[lane].isEmpty())
            up.SetTransceiverEnable(lane, false);
        else
            type = offer.part->MgtTypeFromPinLocation(offer.transmitPins[lane]);
        if (receives || offer.receivePins[lane].isEmpty())
            down.SetTransceiverEnable(lane, false);
        receives |= down.TransceiverEnable(lane);
    }
    up.SetMgtType(type);
    down.SetMgtType(type);

    const CfgDBFpgaType &fpga = *link.FpgaType();
    for (AdvancedTransceiverSettings *swings :
         std::initializer_list<AdvancedTransceiverSettings *>{up.AdvancedSettings(), down.AdvancedSettings()})
        swings->SelectUltraScaleAndMgt(fpga.IsUltraScale(), fpga.IsUltraScalePlus(), fpga.IsVersal(), type);
}

/// The connector goes with the kind of link. Only the engineer knows the I2C pins.
void FitDownstreamKind(CfgDBLinkSettings &link)
{
    CfgDBLinkSettingsDownstream &down = *link.DownstreamSettings();
    const bool i2c = down.LinkType() == CfgDBLinkSettingsDownstream::I2CLink;
    down.SetLinkType(i2c ? CfgDBLinkSettingsDownstream::I2CLink
                         : CfgDBLinkSettingsDownstream::TransceiverLink);
    link.Connector()->SetType(i2c ? CfgDBConnector::Hdmi : CfgDBConnector::Sfp);
}

/// A quad takes its clock from itself or from a neighbour on the same die.
void FitClockInput(CfgDBLinkSettings &link, LinkOffer &offer)
{
    const QString &bank = link.UpstreamSettings()->TransceiverBank();
    const qsizetype own = offer.banks.indexOf(bank);
    if (own < 0)
        return;
    const int reach = link.FpgaType()->IsUltraScale() || link.FpgaType()->IsUltraScalePlus() ? 2 : 1;
    for (int step = -reach; step <= reach; ++step) {
        const QString other = offer.banks.value(own + step);
        if (!other.isEmpty() && other.toInt() == bank.toInt() + step &&
            offer.part->SlrForBank(other) == offer.part->SlrForBank(bank))
            offer.clockBanks += other;
    }

    CfgDBLinkSettingsRefClock &clock = *link.RefClockSettings();
    if (!offer.clockBanks.contains(clock.TransceiverBank()))
        clock.SetTransceiverBank(bank);
    offer.clockPins = PositivePins(*offer.part, clock.TransceiverBank(), RefClock);
    if (offer.clockPins.value(clock.RefClock()).isEmpty())
        clock.SetRefClock(offer.clockPins[0].isEmpty() && !offer.clockPins[1].isEmpty() ? 1 : 0);
}

void ReplaceLineRate(CfgDBLinkSettingsRefClock &clock, LinkOffer &offer)
{
    if (clock.LineRate() != 0 && offer.lineRates.isEmpty()) {
        offer.complaintType = LogMessage::Error;
        offer.complaint = QString("No valid line rate found for a reference clock at %1 MHz.")
                              .arg(HzReal2MHzStr(clock.Frequency()));
    } else if (clock.LineRate() != 0) {
        offer.complaint = QString("The selected line rate of %1 Gb/s is not supported, reverting to %2 Gb/s.")
                              .arg(HzUInt2GHzStr(clock.LineRate()), GHzReal2GHzStr(offer.lineRates.first()));
    }
    clock.SetLineRate(Clocking::WholeBits(offer.lineRates.value(0)));
}

void FitLineRate(CfgDBLinkSettings &link, LinkOffer &offer, const Clocking &clocking, quint64 maxLineRate)
{
    const CfgDBFpgaType &fpga = *link.FpgaType();
    CfgDBLinkSettingsRefClock &clock = *link.RefClockSettings();
    offer.choiceOfPll = FindMgtKind(link.UpstreamSettings()->MgtType()).choiceOfPll;
    if (!offer.choiceOfPll)
        clock.SetXilPllType(CfgDBLinkSettingsRefClock::Automatic);

    MgtXil model(MgtXil::IP);
    model.SetCfg(&link);
    const quint64 hertz = clock.Frequency() > 0 && clock.Frequency() < 1e18 ? quint64(clock.Frequency()) : 0;
    bool offered = false;
    for (const double gigabits : clocking.lineRates(clock.Frequency() / 1e6, maxLineRate)) {
        const quint64 rate = Clocking::WholeBits(gigabits);
        if (model.IsValidLineRate(rate) && (fpga.IsVersal() || model.GetPllAttributes(hertz, rate))) {
            offer.lineRates += gigabits;
            offered |= rate == clock.LineRate();
        }
    }
    if (!offered && !clocking.refClocks().isEmpty())
        ReplaceLineRate(clock, offer);
    model.GetPllAttributes(hertz, clock.LineRate()); // the last question decides which PLL the link uses
    offer.pllName = model.GetPllName();

    CfgDBLinkSettingsDownstream &down = *link.DownstreamSettings();
    const QList<qint8> divisions = clocking.downDiv(HzUInt2GHzReal(clock.LineRate()));
    if (!divisions.isEmpty() && divisions.last() > 0)
        down.SetLinkRateDivision(std::min(down.PreferredLinkRateDivision(), quint32(divisions.last())));
}
} // namespace

LinkOffer FitLinkToPart(CfgDBLinkSettings &link, const Clocking &clocking, quint64 maxLineRate)
{
    LinkOffer offer;
    if (const FpgaFamily *family = FpgaDb::GetInstance()->FindFamily(link.FpgaType()->Family()))
        offer.part = family->FindFpgaByPartName(link.FpgaType()->GivenPart());
    if (!offer.part) {
        offer.banks = {link.UpstreamSettings()->TransceiverBank()};
        offer.clockBanks = {link.RefClockSettings()->TransceiverBank()};
        if (const quint64 rate = link.RefClockSettings()->LineRate())
            offer.lineRates = {HzUInt2GHzReal(rate)};
        return offer;
    }
    FitLanes(link, offer);
    FitDownstreamKind(link);
    // A search passes such parts with its first letters; they mustn't take the line rate away.
    if (offer.banks.isEmpty())
        return offer;
    FitClockInput(link, offer);
    FitLineRate(link, offer, clocking, maxLineRate);
    return offer;
}

QStringList OrdinaryPins(const Fpga &part)
{
    QStringList locations;
    for (const FpgaPin *pin : part.NonMgtPins())
        locations += pin->Location();
    locations.sort();
    return locations;
}
