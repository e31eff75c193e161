#include "vendortool/steps/transceiver_pins.h"

#include "config/link/cfg_db_link_settings.h"

namespace
{

enum PinType { TransmitPin = 0, ReceivePin = 1, RefClockPin = 2 };

int EnabledLane(const CfgDBTransceiverLink &direction, int k)
{
    for (int lane = 0; lane < CfgDBTransceiverLink::laneCount; ++lane) {
        if (direction.TransceiverEnable(lane) && k-- == 0)
            return lane;
    }
    return -1;
}

const CfgDBTransceiverLink &Receiver(const CfgDBLinkSettings &link)
{
    if (link.DownstreamSettings()->LinkType() == CfgDBLinkSettingsDownstream::TransceiverLink)
        return *link.DownstreamSettings();
    return *link.UpstreamSettings();
}

} // namespace

TransceiverPins::TransceiverPins(const CfgDBLinkSettings &link, const FpgaDb *catalogue) : link(link)
{
    if (const FpgaFamily *family = catalogue->FindFamily(link.FpgaType()->Family()))
        part = family->FindFpgaByPartName(link.FpgaType()->GivenPart());
}

QString TransceiverPins::Transmit(int k, Leg leg) const
{
    const CfgDBTransceiverLink &upstream = *link.UpstreamSettings();
    return Find(upstream.TransceiverBank(), TransmitPin, EnabledLane(upstream, k), leg);
}

int TransceiverPins::ReceivingLane() const { return EnabledLane(Receiver(link), 0); }

QString TransceiverPins::Receive(Leg leg) const
{
    const QString &bank = Receiver(link).TransceiverBank();
    return Find(bank.isEmpty() ? link.UpstreamSettings()->TransceiverBank() : bank, ReceivePin,
                ReceivingLane(), leg);
}

QString TransceiverPins::RefClock(Leg leg) const
{
    const CfgDBLinkSettingsRefClock &clock = *link.RefClockSettings();
    return Find(clock.TransceiverBank(), RefClockPin, int(clock.RefClock()), leg);
}

QString TransceiverPins::Find(const QString &bank, int type, int index, Leg leg) const
{
    if (!part)
        return {};
    for (const FpgaPinMgt *pin : part->MgtPins(bank)) {
        if (pin->MgtPinType() == type && pin->MgtPinIndex() == index && pin->Polarity() == leg)
            return pin->Location();
    }
    return {};
}
