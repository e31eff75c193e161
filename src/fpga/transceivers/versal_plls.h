#pragma once

#include "fpga/transceivers/quad_plls.h"

// The PLLs of Versal transceivers: the LCPLL stands where other families have the quad's PLL, the RPLL where
// they have the channel's. Frequencies and line rates are in GHz.

constexpr quint32 upToFour[] = {1, 2, 4};
constexpr quint32 rpllFeedback[] = {5,  6,  7,  8,  9,  10, 11, 12, 13, 14, 15,
                                    16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 80};

constexpr DividerSet gtmLcpllDividers = {upToFour, numbers<16, 160>, justOne, justOne, upToFour, 4};
constexpr DividerSet gtyLcpllDividers = {upToFour, numbers<13, 160>, justOne, oneToTwo, oneToSixteen, 2};
constexpr DividerSet gtyRpllDividers = {upToFour, rpllFeedback, justOne, justOne, oneToSixteen, 2};
constexpr PllDesign gtmLcpll = {LCPLL, Versal, gtmLcpllDividers};
constexpr PllDesign gtyLcpll = {LCPLL, Versal, gtyLcpllDividers};
constexpr PllDesign gtyRpll = {RPLL, Versal, gtyRpllDividers};
constexpr PllDesign gtmRpll = {RPLL, Versal, {}}; // serves no line rate

// From here on one row a line.
// clang-format off

// VCOs.
constexpr RangeRow vcoLcpll[] = {
    {Either, Always, {{8, 16.375}}},
};
constexpr RangeRow vcoRpll[] = {
    {Either, Always, {{4, 8}}},
};

// Line rates.
constexpr RangeRow ratesGtmLcpll[] = {
    {Either, Grade("1"), {{0, 0}, {19, 26.5625}, {9.5, 15}}},
    {Either, Grade("2"), {{0, 0}, {19, 28.21}, {9.5, 15}}},
    {Either, Grade("3"), {{0, 0}, {19, 29}, {9.5, 15}}},
    {Either, Always, {{0, 0}, {19, 0}, {9.5, 15}}},
};
constexpr RangeRow ratesGtyLcpll[] = {
    {Either, From(800, "1"), {{8, 26.5625}, {4, 13.28125}, {2, 6.640625}, {1.2, 3.3203125}}},
    {Either, Grade("1"), {{8, 25.78125}, {4, 12.891}, {2, 6.4453125}, {1.2, 3.2226563}}},
    {Either, Always, {{8, 28.21}, {4, 14.105}, {2, 7.0525}, {1.2, 3.5263}}},
};
constexpr RangeRow ratesGtypLcpll[] = {
    {Either, From(800, "1"), {{8, 26.5625}, {4, 16.375}, {2, 8.1875}, {1.2, 4.09375}}},
    {Either, Grade("1"), {{8, 25.78125}, {4, 16.375}, {2, 8.1875}, {1.2, 4.09375}}},
    {Either, Grade("3"), {{8, 32.75}, {4, 16.375}, {2, 8.1875}, {1.2, 4.09375}}},
    {Either, Always, {{8, 32}, {4, 16.375}, {2, 8.1875}, {1.2, 4.09375}}},
};
constexpr RangeRow ratesGtyRpll[] = {
    {Either, Always, {{8, 12.5}, {4, 8}, {2, 4}, {1.2, 2}}},
};

constexpr PllModel LCPLL_Versal_Gtm = {gtmLcpll, refClocksVirtexGty, vcoLcpll, ratesGtmLcpll};
constexpr PllModel LCPLL_Versal_Gty = {gtyLcpll, refClocksVirtexGty, vcoLcpll, ratesGtyLcpll};
constexpr PllModel LCPLL_Versal_Gtyp = {gtyLcpll, refClocksVirtexGty, vcoLcpll, ratesGtypLcpll};
constexpr PllModel RPLL_Versal_Gtm = {gtmRpll, refClocksVirtexGty, {}, {}};
constexpr PllModel RPLL_Versal_Gty = {gtyRpll, refClocksVirtexGty, vcoRpll, ratesGtyRpll};
constexpr PllModel RPLL_Versal_Gtyp = RPLL_Versal_Gty;

// clang-format on
