#include "fpga/transceivers/rx_cdr_settings.h"

#include <cstring>

namespace
{

struct RxCdrRow {
    quint32 outDiv;
    const char *equalisers;
    FrequencyRange lineRates; // without the minimum itself
    quint32 tolerance;
    const char *rxCdrCfg;
};

// One row a line.
// clang-format off
constexpr RxCdrRow gthRows[] = {
    {1, "LPM", {8, 13.1}, 200, "83'h0_0020_07FE_2000_C208_001A"},
    {1, "LPM", {1, 8}, 200, "83'h0_0020_07FE_2000_C208_0018"},
    {1, "LPM", {8, 13.1}, 700, "83'h0_0020_07FE_2000_C208_801A"},
    {1, "LPM", {1, 8}, 700, "83'h0_0020_07FE_2000_C208_8018"},
    {1, "LPM", {8, 13.1}, 1250, "83'h0_0020_07FE_1000_C208_801A"},
    {1, "LPM", {1, 8}, 1250, "83'h0_0020_07FE_1000_C208_8018"},
    {1, "DFE", {8, 13.1}, 200, "83'h0_0020_07FE_2000_C208_001A"},
    {1, "DFE", {1, 8}, 200, "83'h0_0020_07FE_2000_C208_0018"},
    {1, "DFE", {8, 13.1}, 700, "83'h0_0020_07FE_2000_C208_801A"},
    {1, "DFE", {1, 8}, 700, "83'h0_0020_07FE_2000_C208_8018"},
    {1, "DFE", {8, 13.1}, 1250, "83'h0_0020_07FE_1000_C208_801A"},
    {1, "DFE", {1, 8}, 1250, "83'h0_0020_07FE_1000_C208_8018"},
    {2, "LPM/DFE", {1.6, 6.55}, 200, "83'h0_0020_07FE_1000_C220_0018"},
    {2, "LPM/DFE", {1.6, 6.55}, 700, "83'h0_0020_07FE_1000_C220_8018"},
    {2, "LPM/DFE", {1.6, 6.55}, 1250, "83'h0_0020_07FE_1000_C220_8018"},
    {4, "LPM/DFE", {0.8, 3.275}, 200, "83'h0_0020_07FE_0800_C220_0018"},
    {4, "LPM/DFE", {0.8, 3.275}, 700, "83'h0_0020_07FE_0800_C220_8018"},
    {4, "LPM/DFE", {0.8, 3.275}, 1250, "83'h0_0020_07FE_0800_C220_8018"},
    {8, "LPM/DFE", {0.5, 1.6375}, 200, "83'h0_0020_07FE_0400_C220_0018"},
    {8, "LPM/DFE", {0.5, 1.6375}, 700, "83'h0_0020_07FE_0400_C220_8018"},
    {8, "LPM/DFE", {0.5, 1.6375}, 1250, "83'h0_0020_07FE_0400_C220_8018"},
};

constexpr RxCdrRow gtxRows[] = {
    {1, "LPM", {6.6, 12.5}, 200, "72'h0B_0000_23FF_1040_0020"},
    {1, "LPM", {1, 6.6}, 200, "72'h03_0000_23FF_1020_0020"},
    {1, "LPM", {6.6, 12}, 700, "72'h0B_8000_23FF_1040_0020"},
    {1, "LPM", {1, 6.6}, 700, "72'h03_8000_23FF_1020_0020"},
    {1, "LPM", {6.6, 12}, 1250, "72'h0B_8000_23FF_1020_0020"},
    {1, "LPM", {1, 6.6}, 1250, "72'h03_8000_23FF_1020_0020"},
    {1, "DFE", {6.6, 12.5}, 200, "72'h0B_0000_23FF_1040_0020"},
    {1, "DFE", {1, 6.6}, 200, "72'h03_0000_23FF_2040_0020"},
    {1, "DFE", {6.6, 12}, 700, "72'h0B_8000_23FF_1040_0020"},
    {1, "DFE", {1, 6.6}, 700, "72'h03_8000_23FF_2040_0020"},
    {1, "DFE", {6.6, 12}, 1250, "72'h0B_8000_23FF_1020_0020"},
    {1, "DFE", {1, 6.6}, 1250, "72'h03_8000_23FF_1020_0020"},
    {2, "LPM/DFE", {1.6, 6.25}, 200, "72'h03_0000_23FF_4020_0020"},
    {2, "LPM/DFE", {1.6, 6.25}, 700, "72'h03_8000_23FF_4020_0020"},
    {2, "LPM/DFE", {1.6, 6.25}, 1250, "72'h03_8000_23FF_4020_0020"},
    {4, "LPM/DFE", {0.8, 3.125}, 200, "72'h03_0000_23FF_4010_0020"},
    {4, "LPM/DFE", {0.8, 3.125}, 700, "72'h03_8000_23FF_4010_0020"},
    {4, "LPM/DFE", {0.8, 3.125}, 1250, "72'h03_8000_23FF_4010_0020"},
    {8, "LPM/DFE", {0.5, 1.5625}, 200, "72'h03_0000_23FF_4008_0020"},
    {8, "LPM/DFE", {0.5, 1.5625}, 700, "72'h03_8000_23FF_4008_0020"},
    {8, "LPM/DFE", {0.5, 1.5625}, 1250, "72'h03_8000_23FF_4008_0020"},
};
// clang-format on

} // namespace

const char *FindRxCdrCfg(TransceiverKind transceiver, quint32 outDiv, quint64 lineRate, const char *equaliser,
                         quint32 tolerance)
{
    const std::span<const RxCdrRow> rows = transceiver == TransceiverKind::Gth ? gthRows : gtxRows;
    for (const RxCdrRow &row : rows) {
        if (row.outDiv == outDiv && std::strstr(row.equalisers, equaliser) && row.lineRates.min < lineRate &&
            lineRate <= row.lineRates.max && row.tolerance == tolerance) {
            return row.rxCdrCfg;
        }
    }
    return nullptr;
}

std::array<quint16, 6> RxCdrWords(const char *rxCdrCfg)
{
    std::array<quint16, 6> words{};
    if (!rxCdrCfg)
        return words;
    const QStringList groups = QString(rxCdrCfg).section("'h", 1).split('_');
    for (qsizetype i = 0; i < groups.size(); ++i)
        words[i] = groups[groups.size() - 1 - i].toUShort(nullptr, 16);
    return words;
}
