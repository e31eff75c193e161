#include "fpga/transceivers/pll_attributes.h"

#include "config/dbg_cfg_ini.h"
#include "foundation/files/lab_file.h"
#include "fpga/transceivers/rx_cdr_settings.h"

#include <cmath>
#include <mutex>
#include <QDateTime>

namespace
{

struct Code {
    quint32 divider;
    quint16 code;
};

// One row a line.
// clang-format off
constexpr Code dividerCodes[] = {
    {1, 16}, {2, 0}, {3, 1}, {4, 2}, {5, 3}, {6, 5}, {8, 6}, {10, 7}, {12, 13}, {16, 14}, {20, 15},
};

constexpr Code gtxFeedbackCodes[] = {
    {16, 0x020}, {20, 0x030}, {32, 0x060}, {40, 0x080}, {64, 0x0E0}, {66, 0x140}, {80, 0x120}, {100, 0x170},
};

constexpr Code outputCodes[] = {
    {1, 0}, {2, 1}, {4, 2}, {8, 3}, {16, 4}, {32, 5},
};
// clang-format on

/// A GTP divides by 8 at most, a GTX or GTH by 16.
std::span<const Code> OutputCodes(TransceiverKind transceiver)
{
    const size_t count = transceiver == TransceiverKind::UltraScale ? 6
                         : transceiver == TransceiverKind::Gtp      ? 4
                                                                    : 5;
    return std::span(outputCodes).first(count);
}

/// 0 for a divider without a code, as the receiver's of a slow link may be.
quint16 CodeOf(std::span<const Code> codes, quint32 divider)
{
    const auto found =
        std::find_if(codes.begin(), codes.end(), [&](const Code &code) { return code.divider == divider; });
    return found == codes.end() ? 0 : found->code;
}

/// The register counts whole MHz in steps of 25, from 0, in five bits.
quint16 Clk25DivCode(quint64 refClock)
{
    const quint64 megahertz = refClock / 1'000'000;
    return megahertz == 0 ? 0 : quint16(std::min<quint64>((megahertz - 1) / 25, 31));
}

constexpr quint16 lowerBandCfg = 0x01C1;
constexpr quint16 upperBandCfg = 0x0181;

/// How a GTX sets up its quad's PLL, which has two bands.
quint16 GtxBandCfg(quint64 vco)
{
    if (FrequencyRange(5.93, 8).Contains(vco))
        return lowerBandCfg;
    return FrequencyRange(9.8, 12.5).Contains(vco) ? upperBandCfg : 0;
}

} // namespace

PllAttributes::PllAttributes(TransceiverKind transceiver, const PllParameters &parameters,
                             const DownstreamRate &downstream)
    : Transceiver(transceiver), IsQPll(parameters.IsQPll), PllIndex(parameters.PllIndex),
      LineRateMHz(double(downstream.Of(parameters.LineRate)) / 1000 / 1000)
{
    RefClkDiv = CodeOf(dividerCodes, parameters.RefClkDiv);
    CPllFbDiv = CodeOf(dividerCodes, parameters.FbDiv);
    CPllFbDiv45 = parameters.FbDiv45 == 5;
    Clk25Div = Clk25DivCode(parameters.RefClockFreq);
    TxOutDivCode = CodeOf(OutputCodes(transceiver), parameters.TxOutDiv);
    RxOutDivCode = CodeOf(OutputCodes(transceiver), parameters.RxOutDiv);

    if (transceiver == TransceiverKind::UltraScale) {
        QPllFbDiv = quint16(parameters.FbDiv - 2);
        return;
    }
    QPllCfgHigh = 0x068;
    if (transceiver == TransceiverKind::Gtp) {
        QPllCfgLow = lowerBandCfg;
        return;
    }

    QPllCfgLow = IsQPll ? GtxBandCfg(parameters.VcoFreq) : lowerBandCfg;
    QPllFbDiv = CodeOf(gtxFeedbackCodes, parameters.FbDiv);
    QPllFbDivRatio = parameters.FbDiv != 66;
    RxIntDataWidth = 1;
    RxDataWidth = HasWideLink() ? 6 : 4;
    RxCdrCfgWords = RxCdrWords(FindRxCdrCfg(transceiver, parameters.RxOutDiv, parameters.LineRate,
                                            parameters.UseDfe ? "DFE" : "LPM", 200));
    const bool slow = LineRateMHz < 800;
    if (transceiver == TransceiverKind::Gth)
        RxCdrCfgHdl = slow ? "x\"0002007FE0400C2200018\"" : "x\"0002007FE0800C2200018\"";
    else
        RxCdrCfgHdl = slow ? "x\"03000023ff40080020\"" : "x\"03000023ff40100020\"";
}

int Clk25Div(double refClockHertz)
{
    return refClockHertz > 25e6 ? int(std::min(std::ceil(refClockHertz / 25e6), 32.0)) : 1;
}

bool HasWideLink()
{
    static std::mutex reading;
    static std::pair<QString, QDateTime> fileRead;
    static bool isWide = false;

    const std::lock_guard lock(reading);
    const QString path = LabFile("DbgCfg.ini");
    if (const std::pair file(path, QFileInfo(path).lastModified()); file != fileRead) {
        fileRead = file;
        isWide = DbgCfgIni(path).Number(DbgCfgIni::LinkWidth) == 64;
    }
    return isWide;
}
