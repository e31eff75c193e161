#include "fpga/transceivers/mgt_xil.h"

#include "config/link/cfg_db_link_settings.h"
#include "foundation/results/message_code.h"
#include "fpga/catalogue/frequency_units.h"
#include "fpga/transceivers/drp_packet.h"

namespace
{

using enum CfgDBLinkSettingsRefClock::XilPllTypes;

quint64 ToWholeHertz(double frequency) { return frequency > 0 && frequency < 1e18 ? quint64(frequency) : 0; }

PllChoice PllsOfCore(const CfgDBLinkSettings &link)
{
    return FindPllModels(link.FpgaType()->Family(), link.UpstreamSettings()->MgtType());
}

TransceiverDevice DeviceOfCore(const CfgDBFpgaType &fpga)
{
    TransceiverDevice device{.package = fpga.Package(), .speedGrade = fpga.SpeedGrade()};
    fpga.LowVoltage(&device.voltage);
    return device;
}

template <typename Order>
void SortAndUnite(QList<quint64> &values, Order order)
{
    std::sort(values.begin(), values.end(), order);
    values.erase(std::unique(values.begin(), values.end()), values.end());
}

} // namespace

QString RefClockProblem(const CfgDBLinkSettings &link)
{
    const CfgDBFpgaType &fpga = *link.FpgaType();
    const PllModel *const model = PllsOfCore(link).channel; // the quad's takes the same clocks
    if (!model)
        return {};
    const FrequencyRange range = Pll(*model, DeviceOfCore(fpga)).RefClockRange();
    const double frequency = link.RefClockSettings()->Frequency();
    if (frequency >= double(range.min) && frequency <= double(range.max))
        return {};
    return QObject::tr("%1 takes a reference clock of %2 to %3 MHz, not of %4 MHz.")
        .arg(fpga.Part(), HzUInt2MHzStr(range.min), HzUInt2MHzStr(range.max), HzReal2MHzStr(frequency));
}

/// One end of the link at one moment.
struct MgtXil::Link {
    PllChoice models;
    TransceiverDevice device;
    QList<bool> lanes;
    quint64 refClock;
    quint64 lineRate;
    DownstreamRate downstream;
    int pllType;
    bool useQPll;
    Targets target;

    Pll PllOf(bool quad) const { return Pll(quad ? *models.quad : *models.channel, device); }
    Pll PllInUse() const { return PllOf(useQPll); }

    /// Whether to try the channel's PLL (false), the quad's (true), or one after the other.
    QList<bool> AllowedPlls() const
    {
        switch (pllType) {
        case Automatic:
            return {false, true};
        case ChannelPll:
            return {false};
        case QuadPll:
            return {true};
        }
        return {};
    }

    std::optional<PllParameters> FindParameters(const Pll &pll, quint64 refClock, quint64 lineRate) const
    {
        std::optional<PllParameters> found = pll.FindParameters(refClock, lineRate, downstream);
        if (found && target == Ruvir) // what the core sends, the probe receives
            std::swap(found->TxOutDiv, found->RxOutDiv);
        return found;
    }
};

void MgtXil::SetCfg(CfgDBLinkSettings *linkSettings)
{
    const std::lock_guard lock(usingSettings);
    settings = linkSettings;
}

int MgtXil::Init() const { return ReadLink() ? 0 : MessageCode::DeviceWithoutModel; }

std::optional<MgtXil::Link> MgtXil::ReadLink() const
{
    const std::lock_guard lock(usingSettings);
    if (!settings)
        return {};
    const CfgDBLinkSettingsDownstream &downstream = *settings->DownstreamSettings();
    Link link{.models = FindPllModels("Kintex UltraScale+", "GTY"),
              .device = {.package = "ffvb676", .speedGrade = "-2"},
              .lanes = {true, true, true, true},
              .refClock = 0,
              .lineRate = settings->RefClockSettings()->LineRate(),
              .downstream = {downstream.SymLink(), downstream.LinkRateDivision()},
              .pllType = Automatic,
              .useQPll = UseQPll(),
              .target = target};
    if (target == IP) {
        link.models = PllsOfCore(*settings);
        link.device = DeviceOfCore(*settings->FpgaType());
        link.lanes = settings->UpstreamSettings()->TransceiverEnable();
        link.refClock = ToWholeHertz(settings->RefClockSettings()->Frequency());
        link.pllType = settings->RefClockSettings()->XilPllType();
    }
    if (!link.models.channel)
        return {};
    return link;
}

QList<quint64> MgtXil::LineRatesForRefClock() const
{
    QList<quint64> rates;
    if (const std::optional<Link> link = ReadLink()) {
        for (const bool quad : link->AllowedPlls())
            rates += link->PllOf(quad).LineRatesForRefClock(link->refClock);
    }
    SortAndUnite(rates, std::greater());
    return rates;
}

bool MgtXil::IsValidLineRate(quint64 lineRate) const
{
    const std::optional<Link> link = ReadLink();
    const QList<bool> plls = link ? link->AllowedPlls() : QList<bool>();
    return std::any_of(plls.begin(), plls.end(),
                       [&](bool quad) { return link->PllOf(quad).IsValidLineRate(lineRate); });
}

QList<quint64> MgtXil::ValidFrequencies(quint64 lineRate) const
{
    QList<quint64> frequencies;
    if (const std::optional<Link> link = ReadLink()) {
        for (const bool quad : link->AllowedPlls())
            frequencies += link->PllOf(quad).ValidFrequencies(lineRate);
    }
    SortAndUnite(frequencies, std::less());
    return frequencies;
}

std::optional<PllAttributes> MgtXil::GetPllAttributes(quint64 refClock, quint64 lineRate) const
{
    const std::optional<Link> link = ReadLink();
    if (!link)
        return {};

    bool useQPll = link->useQPll;
    std::optional<PllAttributes> attributes;
    for (const bool quad : link->AllowedPlls()) {
        useQPll = quad;
        const Pll pll = link->PllOf(quad);
        if (pll.Transceiver() == TransceiverKind::Versal)
            continue;
        if (const auto parameters = link->FindParameters(pll, refClock, lineRate)) {
            attributes.emplace(pll.Transceiver(), *parameters, link->downstream);
            break;
        }
    }
    SetUseQPll(useQPll);
    return attributes;
}

QString MgtXil::GetPllName() const
{
    const std::optional<Link> link = ReadLink();
    return link ? link->PllInUse().Name() : QString();
}

int MgtXil::GetPllParams(quint64 refClock, quint64 lineRate, PllParameters &parameters) const
{
    const std::optional<Link> link = ReadLink();
    const auto found = link ? link->FindParameters(link->PllInUse(), refClock, lineRate) : std::nullopt;
    if (!found)
        return -1;
    parameters = *found;
    parameters.IsQPll = link->useQPll;
    return 0;
}

quint32 MgtXil::QPllIndex() const
{
    const std::optional<Link> link = ReadLink();
    if (!link || !link->useQPll || !link->PllInUse().IsQPll())
        return 0;
    const auto parameters = link->FindParameters(link->PllInUse(), link->refClock, link->lineRate);
    return parameters ? parameters->PllIndex : 0;
}

quint32 MgtXil::QPllOutputIndex() const
{
    const std::optional<Link> link = ReadLink();
    if (!link)
        return 0;
    const TransceiverKind transceiver = link->PllInUse().Transceiver();
    const bool hasOnePll = transceiver == TransceiverKind::Gtx || transceiver == TransceiverKind::Gth;
    return hasOnePll ? 0 : QPllIndex();
}

void MgtXil::RefClockFrequencyRange(quint64 &min, quint64 &max) const
{
    const std::optional<Link> link = ReadLink();
    const FrequencyRange range = link ? link->PllInUse().RefClockRange() : FrequencyRange();
    min = range.min;
    max = range.max;
}

QList<quint64> MgtXil::GetDrpPacket(const PllAttributes &attributes) const
{
    const std::optional<Link> link = ReadLink();
    return link ? EncodeDrpPacket(attributes, link->lanes) : QList<quint64>();
}

bool MgtXil::UseQPll() const
{
    const CfgDBLinkSettingsUpstream &upstream = *settings->UpstreamSettings();
    return target == IP ? upstream.UseQPllIP() : upstream.UseQPllRuvir();
}

void MgtXil::SetUseQPll(bool use) const
{
    const std::lock_guard lock(usingSettings);
    if (target == IP)
        settings->UpstreamSettings()->SetUseQPllIP(use);
    else
        settings->UpstreamSettings()->SetUseQPllRuvir(use);
}
