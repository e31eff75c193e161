#include "fpga/transceivers/drp_packet.h"

namespace
{

struct Register {
    quint16 address;
    quint16 mask;
    int (*data)(const PllAttributes &);
};

using A = PllAttributes;

// One row a line.
// clang-format off
constexpr Register gtpPll[] = {
    {0x004, 0x3E00, [](const A &a) { return a.RefClkDiv << 9; }},
    {0x002, 0xFFFF, [](const A &a) { return +a.QPllCfgLow; }},
    {0x003, 0x07FF, [](const A &a) { return +a.QPllCfgHigh; }},
    {0x004, 0x0080, [](const A &a) { return a.CPllFbDiv45 << 7; }},
    {0x004, 0x003F, [](const A &a) { return +a.CPllFbDiv; }},
};
constexpr Register gtpChannel[] = {
    {0x011, 0x07C0, [](const A &a) { return a.Clk25Div << 6; }},
    {0x06A, 0x003F, [](const A &a) { return +a.Clk25Div; }},
    {0x088, 0x0070, [](const A &a) { return a.TxOutDivCode << 4; }},
    {0x088, 0x0007, [](const A &a) { return +a.RxOutDivCode; }},
};

constexpr Register gtxChannelPll[] = {
    {0x05E, 0x1F00, [](const A &a) { return a.RefClkDiv << 8; }},
    {0x05E, 0x0080, [](const A &a) { return a.CPllFbDiv45 << 7; }},
    {0x05E, 0x007F, [](const A &a) { return +a.CPllFbDiv; }},
};
constexpr Register gtxQuadPll[] = {
    {0x033, 0xF800, [](const A &a) { return a.RefClkDiv << 11; }},
    {0x032, 0xFFFF, [](const A &a) { return +a.QPllCfgLow; }},
    {0x033, 0x07FF, [](const A &a) { return +a.QPllCfgHigh; }},
    {0x036, 0x03FF, [](const A &a) { return +a.QPllFbDiv; }},
    {0x037, 0x0040, [](const A &a) { return a.QPllFbDivRatio << 6; }},
};
constexpr Register gtxChannel[] = {
    {0x011, 0x7FC0,
     [](const A &a) { return a.RxIntDataWidth << 14 | a.RxDataWidth << 11 | a.Clk25Div << 6; }},
    {0x06A, 0x001F, [](const A &a) { return +a.Clk25Div; }},
    {0x088, 0x0070, [](const A &a) { return a.TxOutDivCode << 4; }},
    {0x088, 0x0007, [](const A &a) { return +a.RxOutDivCode; }},
    {0x0A8, 0xFFFF, [](const A &a) { return +a.RxCdrCfgWords[0]; }},
    {0x0A9, 0xFFFF, [](const A &a) { return +a.RxCdrCfgWords[1]; }},
    {0x0AA, 0xFFFF, [](const A &a) { return +a.RxCdrCfgWords[2]; }},
    {0x0AB, 0xFFFF, [](const A &a) { return +a.RxCdrCfgWords[3]; }},
};
constexpr Register gtxChannelEnd[] = {
    {0x0AC, 0x00FF, [](const A &a) { return +a.RxCdrCfgWords[4]; }},
};
constexpr Register gthChannelEnd[] = {
    {0x0AC, 0xFFFF, [](const A &a) { return +a.RxCdrCfgWords[4]; }},
    {0x0AD, 0xFFFF, [](const A &a) { return +a.RxCdrCfgWords[5]; }},
};

constexpr Register ultraScaleChannelPll[] = {
    {0x02A, 0xF800, [](const A &a) { return a.RefClkDiv << 11; }},
    {0x028, 0x0080, [](const A &a) { return a.CPllFbDiv45 << 7; }},
    {0x028, 0x007F, [](const A &a) { return +a.CPllFbDiv; }},
};
constexpr Register ultraScaleFirstQuadPll[] = {
    {0x018, 0x0F80, [](const A &a) { return a.RefClkDiv << 7; }},
    {0x014, 0x00FF, [](const A &a) { return +a.QPllFbDiv; }},
};
constexpr Register ultraScaleSecondQuadPll[] = {
    {0x058, 0x0F80, [](const A &a) { return a.RefClkDiv << 7; }},
    {0x054, 0x00FF, [](const A &a) { return +a.QPllFbDiv; }},
};
constexpr Register ultraScaleChannel[] = {
    {0x06D, 0x00F8, [](const A &a) { return a.Clk25Div << 3; }},
    {0x07A, 0xF800, [](const A &a) { return a.Clk25Div << 11; }},
    {0x07C, 0x0700, [](const A &a) { return a.TxOutDivCode << 8; }},
    {0x063, 0x0007, [](const A &a) { return +a.RxOutDivCode; }},
};
// clang-format on

/// What a packet for a kind of transceiver consists of.
struct Layout {
    std::span<const Register> channelPll;
    std::span<const Register> quadPlls[2];
    std::span<const Register> channel;
    std::span<const Register> channelEnd; // only the last of these words ends a packet
};

Layout LayoutFor(TransceiverKind transceiver)
{
    switch (transceiver) {
    case TransceiverKind::Gtp:
        return {{}, {gtpPll, gtpPll}, gtpChannel, {}};
    case TransceiverKind::Gtx:
        return {gtxChannelPll, {gtxQuadPll, gtxQuadPll}, gtxChannel, gtxChannelEnd};
    case TransceiverKind::Gth:
        return {gtxChannelPll, {gtxQuadPll, gtxQuadPll}, gtxChannel, gthChannelEnd};
    case TransceiverKind::UltraScale:
        return {
            ultraScaleChannelPll, {ultraScaleFirstQuadPll, ultraScaleSecondQuadPll}, ultraScaleChannel, {}};
    case TransceiverKind::Versal:
        break;
    }
    return {};
}

constexpr quint64 sharedByQuad = 4;
constexpr quint64 endOfPacket = 1ull << 51;

} // namespace

QList<quint64> EncodeDrpPacket(const PllAttributes &attributes, const QList<bool> &channelEnable)
{
    QList<quint64> words;
    const auto append = [&](std::span<const Register> registers, quint64 target) {
        for (const Register &field : registers) {
            const quint64 data = field.data(attributes) & field.mask;
            words.append(field.mask | data << 16 | quint64(field.address) << 32 | target << 44);
        }
    };
    QList<quint64> channels;
    for (qsizetype channel = 0; channel < channelEnable.size(); ++channel) {
        if (channelEnable[channel])
            channels.append(channel);
    }

    const Layout layout = LayoutFor(attributes.Transceiver);
    if (attributes.IsQPll) {
        append(layout.quadPlls[attributes.PllIndex], sharedByQuad);
    } else {
        for (const quint64 channel : channels)
            append(layout.channelPll, channel);
    }
    for (const quint64 channel : channels) {
        append(layout.channel, channel);
        append(layout.channelEnd, channel);
    }
    if (!channels.isEmpty() && !layout.channelEnd.empty())
        words.last() |= endOfPacket;
    return words;
}
