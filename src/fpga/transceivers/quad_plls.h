#pragma once

#include "fpga/transceivers/channel_plls.h"

// The PLLs that the channels of a quad share. Frequencies and line rates are in GHz.
//
// On UltraScale parts and for GTP transceivers the two indices are two PLLs. A 7-series GTX or GTH quad has
// one PLL, whose two bands they stand for.

/// The whole numbers from the first to the last.
template <quint32 first, quint32 last>
constexpr auto numbers = [] {
    std::array<quint32, last - first + 1> all{};
    for (quint32 i = 0; i < all.size(); ++i)
        all[i] = first + i;
    return all;
}();

constexpr quint32 oneToFour[] = {1, 2, 3, 4};
constexpr quint32 justTwo[] = {2};
constexpr quint32 oneToSixteen[] = {1, 2, 4, 8, 16};
constexpr quint32 gtxFeedback[] = {16, 20, 32, 40, 64, 66, 80, 100};

constexpr DividerSet gtxDividers = {oneToFour, gtxFeedback, justOne, justTwo, oneToSixteen, 2};
constexpr DividerSet halfRateDividers = {oneToFour, numbers<16, 160>, justOne, justTwo, oneToSixteen, 2};
constexpr DividerSet fullRateDividers = {oneToFour, numbers<16, 160>, justOne, oneToTwo, oneToSixteen, 2};
constexpr PllDesign gtpQpll = {QPLL, Gtp, channelDividers};
constexpr PllDesign gtxQpll = {QPLL, Gtx, gtxDividers};
constexpr PllDesign gthQpll = {QPLL, Gth, gtxDividers};
constexpr PllDesign ultraScaleGthQpll = {QPLL, UltraScale, halfRateDividers};
constexpr PllDesign ultraScaleGtyQpll = {QPLL, UltraScale, fullRateDividers};

// From here on one row a line.
// clang-format off

// VCOs.
constexpr RangeRow vcoGtx[] = {
    {First, Always, {{5.93, 8}}},
    {Second, Grade("3"), {{9.8, 12.5}}},
    {Second, Grade("2"), {{9.8, 10.3125}}},
    {Second, Always, {{0, 0}}},
};
constexpr RangeRow vcoVirtex7Gth[] = {
    {First, Grade("32"), {{8, 11.85}}},
    {First, Grade("1"), {{8, 8.5}}},
    {First, Always, {{0, 0}}},
    {Second, Grade("3"), {{11.85, 13.1}}},
    {Second, Grade("2"), {{11.85, 12.5}}},
    {Second, Always, {{0, 0}}},
};
constexpr RangeRow vcoUltraScale[] = {
    {First, Always, {{9.8, 16.375}}},
    {Second, Always, {{8, 13}}},
};

// Line rates.
constexpr RangeRow ratesArtix7[] = {
    {Either, At(900), {{3.2, 3.75}, {1.6, 3.2}, {0.8, 1.6}, {0.5, 0.8}}},
    {Either, Grade("32"), {{3.2, 6.6}, {1.6, 3.3}, {0.8, 1.65}, {0.5, 0.825}}},
    {Either, Grade("1"), {{3.2, 3.75}, {1.6, 3.2}, {0.8, 1.6}, {0.5, 0.8}}},
    {Either, Always, {}},
};
constexpr RangeRow ratesZynq7000Gtp[] = {
    {Either, Grade("32"), {{3.2, 6.25}, {1.6, 3.3}, {0.8, 1.65}, {0.5, 0.825}}},
    {Either, Grade("1"), {{3.2, 3.75}, {1.6, 3.2}, {0.8, 1.6}, {0.5, 0.8}}},
    {Either, Always, {}},
};
constexpr RangeRow ratesKintex7[] = {
    {First, FfPackage(), {{5.93, 8}, {2.965, 4}, {1.4825, 2}, {0.74125, 1}}},
    {First, Always, {{5.93, 6.6}, {2.965, 4}, {1.4825, 2}, {0.74125, 1}}},
    {Second, FfPackage("3"), {{9.8, 12.5}, {4.9, 6.25}, {2.45, 3.125}, {1.225, 1.5625}, {0.6125, 0.78125}}},
    {Second, Grade("3"), {{0, 0}, {4.9, 6.25}, {2.45, 3.125}, {1.225, 1.5625}, {0.6125, 0.78125}}},
    {Second, FfPackage("2"), {{9.8, 10.3125}, {4.9, 5.15625}, {2.45, 2.578125}, {1.225, 1.2890625}, {0.6125, 0.64453125}}},
    {Second, Grade("2"), {{0, 0}, {4.9, 5.15625}, {2.45, 2.578125}, {1.225, 1.2890625}, {0.6125, 0.64453125}}},
    {Second, Always, {}},
};
constexpr RangeRow ratesVirtex7Gtx[] = {
    {First, Always, {{5.93, 8}, {2.965, 4}, {1.4825, 2}, {0.74125, 1}}},
    {Second, Grade("3"), {{9.8, 12.5}, {4.9, 6.25}, {2.45, 3.125}, {1.225, 1.5625}, {0.6125, 0.78125}}},
    {Second, Grade("2"), {{9.8, 10.3125}, {4.9, 5.15625}, {2.45, 2.578125}, {1.225, 1.2890625}, {0.6125, 0.64453125}}},
    {Second, Always, {}},
};
constexpr RangeRow ratesVirtex7Gth[] = {
    {First, Grade("3"), {{8, 11.85}, {4, 5.925}, {2, 2.9625}, {1, 1.48125}, {0.5, 0.740625}}},
    {First, Grade("2"), {{8, 11.3}, {4, 5.925}, {2, 2.9625}, {1, 1.48125}, {0.5, 0.740625}}},
    {First, Grade("1"), {{8, 8.5}, {4, 4.25}, {2, 2.125}, {1, 1.0625}, {0.5, 0.53125}}},
    {First, Always, {}},
    {Second, Grade("3"), {{11.85, 13.1}, {5.925, 6.55}, {2.9625, 3.275}, {1.48125, 1.63}, {0.740625, 0.81875}}},
    {Second, Grade("2"), {{0, 0}, {5.925, 6.25}, {2.9625, 3.125}, {1.48125, 1.5625}, {0.740625, 0.78125}}},
    {Second, Always, {}},
};
constexpr RangeRow ratesKintexUltraScaleGth[] = {
    {First, Grade("32"), {{9.8, 16.375}, {4.9, 8.1875}, {2.45, 4.0938}, {1.225, 2.0469}, {0.6125, 1.0234}}},
    {First, Always, {{9.8, 12.5}, {4.9, 8.1875}, {2.45, 4.0938}, {1.225, 2.0469}, {0.6125, 1.0234}}},
    {Second, Grade("32"), {{8, 13}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
    {Second, Always, {{8, 12.5}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
};
constexpr RangeRow ratesVirtexUltraScaleGth[] = {
    {First, At(950, "1"), {{9.8, 12.5}, {4.9, 8.1875}, {2.45, 4.0938}, {1.225, 2.0469}, {0.6125, 1.0234}}},
    {First, Always, {{9.8, 16.375}, {4.9, 8.1875}, {2.45, 4.0938}, {1.225, 2.0469}, {0.6125, 1.0234}}},
    {Second, At(950, "1"), {{8, 12.5}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
    {Second, Always, {{8, 13}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
};
constexpr RangeRow ratesKintexUltraScalePlusGth[] = {
    {First, Grade("3"), {{9.8, 16.375}, {4.9, 8.1875}, {2.45, 4.0938}, {1.225, 2.0469}, {0.6125, 1.0234}}},
    {First, From(850, "2"), {{9.8, 16.375}, {4.9, 8.1875}, {2.45, 4.0938}, {1.225, 2.0469}, {0.6125, 1.0234}}},
    {First, From(720, "2"), {{9.8, 12.5}, {4.9, 8.1875}, {2.45, 4.0938}, {1.225, 2.0469}, {0.6125, 1.0234}}},
    {First, From(850, "1"), {{9.8, 12.5}, {4.9, 8.15}, {2.45, 4.075}, {1.225, 2.0375}, {0.6125, 1.0188}}},
    {First, From(720, "1"), {{9.8, 10.3125}, {4.9, 8.15}, {2.45, 4.075}, {1.225, 2.0375}, {0.6125, 1.0188}}},
    {First, Always, {{9.8, 0}, {4.9, 0}, {2.45, 0}, {1.225, 0}, {0.6125, 0}}},
    {Second, Grade("3"), {{8, 13}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
    {Second, From(850, "2"), {{8, 13}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
    {Second, From(720, "2"), {{8, 12.5}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
    {Second, From(850, "1"), {{8, 12.5}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
    {Second, Always, {{8, 10.3125}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
};
constexpr RangeRow ratesArtixUltraScalePlusGth[] = {
    {First, From(850, "2"), {{9.8, 16.375}, {4.9, 8.1875}, {2.45, 4.0938}, {1.225, 2.0469}, {0.6125, 1.0234}}},
    {First, From(850, "1"), {{9.8, 12.5}, {4.9, 8.15}, {2.45, 4.075}, {1.225, 2.0375}, {0.6125, 1.0188}}},
    {First, From(720, "1"), {{9.8, 10.3125}, {4.9, 8.15}, {2.45, 4.075}, {1.225, 2.0375}, {0.6125, 1.0188}}},
    {First, Always, {{9.8, 0}, {4.9, 0}, {2.45, 0}, {1.225, 0}, {0.6125, 0}}},
    {Second, From(850, "2"), {{8, 13}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
    {Second, Always, {{8, 10.3125}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
};
constexpr RangeRow ratesArtixUltraScalePlusGty[] = {
    {First, From(850), {{9.8, 16.375}, {4.9, 8.1875}, {2.45, 4.09375}, {1.225, 2.04688}, {0.6125, 1.02344}}},
    {First, Always, {{9.8, 12.5}, {4.9, 8.1875}, {2.45, 4.09375}, {1.225, 2.04688}, {0.6125, 1.02344}}},
    {Second, From(850, "2"), {{8, 13}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
    {Second, Always, {{8, 12.5}, {4, 6.5}, {2, 3.25}, {1, 1.625}, {0.5, 0.8125}}},
};
// Full and half rate together: from the smaller minimum to the larger maximum.
constexpr RangeRow ratesUltraScaleGty[] = {
    {First, Grade("3"), {{9.8, 32.75}, {4.9, 16.375}, {2.45, 8.1875}, {1.225, 4.09375}, {0.6125, 2.04688}, {0, 1.02344}}},
    {First, From(720, "2"), {{9.8, 28.21}, {4.9, 16.375}, {2.45, 8.1875}, {1.225, 4.09375}, {0.6125, 2.04688}, {0, 1.02344}}},
    {First, From(720, "1"), {{9.8, 25.7813}, {4.9, 12.5}, {2.45, 8.1875}, {1.225, 4.09375}, {0.6125, 2.04688}, {0, 1.02344}}},
    {First, Always, {{9.8, 12.5}, {4.9, 12.5}, {2.45, 8.1875}, {1.225, 4.09375}, {0.6125, 2.04688}, {0, 1.02344}}},
    {Second, Grade("3"), {{8, 26}, {4, 13}, {2, 6.5}, {1, 3.25}, {0.5, 1.625}, {0, 0.8125}}},
    {Second, From(720, "2"), {{8, 26}, {4, 13}, {2, 6.5}, {1, 3.25}, {0.5, 1.625}, {0, 0.8125}}},
    {Second, Always, {{8, 25.7813}, {4, 12.5}, {2, 6.5}, {1, 3.25}, {0.5, 1.625}, {0, 0.8125}}},
};

constexpr PllModel QPll_Artix7 = {gtpQpll, refClocksArtix7, vcoSeries7, ratesArtix7};
constexpr PllModel QPll_Zynq7000_Artix7 = {gtpQpll, refClocksArtix7, vcoSeries7, ratesZynq7000Gtp};
constexpr PllModel QPll_Kintex7 = {gtxQpll, refClocksGtx, vcoGtx, ratesKintex7};
constexpr PllModel QPll_Zynq7000_Kintex7 = QPll_Kintex7;
constexpr PllModel QPll_Virtex7_Gtx = {gtxQpll, refClocksGtx, vcoGtx, ratesVirtex7Gtx};
constexpr PllModel QPll_Virtex7_Gth = {gthQpll, refClocksVirtex7Gth, vcoVirtex7Gth, ratesVirtex7Gth};
constexpr PllModel QPll_Kintex_UltraScale_Gth = {ultraScaleGthQpll, refClocksUltraScale, vcoUltraScale, ratesKintexUltraScaleGth};
constexpr PllModel QPll_Kintex_UltraScale_Gty = {ultraScaleGtyQpll, refClocksUltraScale, vcoUltraScale, ratesUltraScaleGty};
constexpr PllModel QPll_Virtex_UltraScale_Gth = {ultraScaleGthQpll, refClocksUltraScale, vcoUltraScale, ratesVirtexUltraScaleGth};
constexpr PllModel QPll_Virtex_UltraScale_Gty = QPll_Kintex_UltraScale_Gty;
constexpr PllModel QPll_Artix_UltraScalePlus_Gth = {ultraScaleGthQpll, refClocksUltraScale, vcoUltraScale, ratesArtixUltraScalePlusGth};
constexpr PllModel QPll_Artix_UltraScalePlus_Gty = {ultraScaleGthQpll, refClocksUltraScale, vcoUltraScale, ratesArtixUltraScalePlusGty};
constexpr PllModel QPll_Kintex_UltraScalePlus_Gth = {ultraScaleGthQpll, refClocksUltraScale, vcoUltraScale, ratesKintexUltraScalePlusGth};
constexpr PllModel QPll_Kintex_UltraScalePlus_Gty = QPll_Kintex_UltraScale_Gty;
constexpr PllModel QPll_Virtex_UltraScalePlus_Gty = {ultraScaleGtyQpll, refClocksVirtexGty, vcoUltraScale, ratesUltraScaleGty};
constexpr PllModel QPll_Zynq_UltraScalePlus_Gth = QPll_Kintex_UltraScalePlus_Gth;
constexpr PllModel QPll_Zynq_UltraScalePlus_Gty = QPll_Kintex_UltraScalePlus_Gty;

// clang-format on
