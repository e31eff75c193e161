/*
 * Describes the channel PLLs as constant tables: dividers first, then the ranges of reference
 * clocks, VCOs and line rates, and at the end the models that join them. Models use the tables
 * above them, and some copy other models, so the order of definitions matters. Each table of
 * ranges ends with an Always row, behind the rows with narrower conditions. The using enum lines
 * also bring the bare names into whatever includes this header.
 */
#pragma once

#include "fpga/transceivers/pll_model.h"

// The PLL that each transceiver channel has for itself. Frequencies and line rates are in GHz.

using enum PllIndex;
using enum PllKind;
using enum TransceiverKind;

constexpr quint32 oneToTwo[] = {1, 2};
constexpr quint32 oneToFive[] = {1, 2, 3, 4, 5};
constexpr quint32 fourToFive[] = {4, 5};
constexpr quint32 justOne[] = {1};
constexpr quint32 oneToEight[] = {1, 2, 4, 8};

// The three designs below share this one set, so a change here reaches every model at the end.
constexpr DividerSet channelDividers = {oneToTwo, oneToFive, fourToFive, justOne, oneToEight, 2};
constexpr PllDesign gtxCpll = {CPLL, Gtx, channelDividers};
constexpr PllDesign gthCpll = {CPLL, Gth, channelDividers};
constexpr PllDesign ultraScaleCpll = {CPLL, UltraScale, channelDividers};

// From here on one row a line.
// clang-format off

// Reference clocks.
constexpr RangeRow refClocksArtix7[] = {
    {Either, Always, {{0.06, 0.66}}},
};
constexpr RangeRow refClocksGtx[] = {
    {Either, Grade("3"), {{0.06, 0.7}}},
    {Either, Always, {{0.06, 0.67}}},
};
constexpr RangeRow refClocksVirtex7Gth[] = {
    {Either, Always, {{0.06, 0.82}}},
};
constexpr RangeRow refClocksUltraScale[] = {
    {Either, Always, {{0.06, 0.65}}},
};
// Goes up to 0.82 GHz, where the other UltraScale and UltraScale+ models here stop at 0.65.
constexpr RangeRow refClocksVirtexGty[] = {
    {Either, Always, {{0.06, 0.82}}},
};

// VCOs.
constexpr RangeRow vcoSeries7[] = {
    {Either, Always, {{1.6, 3.3}}},
};
constexpr RangeRow vcoVirtex7GthChannel[] = {
    {Either, Always, {{1.6, 5.16}}},
};
constexpr RangeRow vcoArtixUltraScalePlus[] = {
    {Either, From(850, "2"), {{2, 6.25}}},
    {Either, Always, {{2, 4.25}}},
};
constexpr RangeRow vcoKintexUltraScale[] = {
    {Either, Grade("1"), {{2, 4.25}}},
    {Either, Always, {{2, 6.25}}},
};
constexpr RangeRow vcoKintexUltraScalePlusGth[] = {
    {Either, Grade("3"), {{2, 6.25}}},
    {Either, From(850, "2"), {{2, 6.25}}},
    {Either, Always, {{2, 4.25}}},
};
// Differs from the GTH table above in one row: grade 2 gets 6.25 GHz from 720 on instead of from
// 850.
constexpr RangeRow vcoUltraScalePlusGty[] = {
    {Either, Grade("3"), {{2, 6.25}}},
    {Either, From(720, "2"), {{2, 6.25}}},
    {Either, Always, {{2, 4.25}}},
};
constexpr RangeRow vcoVirtexUltraScale[] = {
    {Either, At(950, "1"), {{2, 4.25}}},
    {Either, Always, {{2, 6.25}}},
};

// Line rates.
constexpr FrequencyRanges cpllHigh = {{4, 12.5}, {2, 6.25}, {1, 3.125}, {0.5, 1.5625}};
// Each range is half of the one before, and the first is twice the VCO range: 2 to 4.25 GHz gives
// 4 to 8.5.
constexpr FrequencyRanges cpllMiddle = {{4, 8.5}, {2, 4.25}, {1, 2.125}, {0.5, 1.0625}};
// Each range ends below its start, so no rate lies in one.
constexpr FrequencyRanges cpllNone = {{4, 0}, {2, 0}, {1, 0}, {0.5, 0}};
// Twice the VCO range of 1.6 to 3.3 GHz, divided by 1, 2, 4 and 8. The last would begin at 0.4 but
// starts at 0.5.
constexpr RangeRow ratesGtxChannel[] = {
    {Either, Always, {{3.2, 6.6}, {1.6, 3.3}, {0.8, 1.65}, {0.5, 0.825}}},
};
// The upper ends halve from range to range, with 10.3125 / 2 = 5.15625 rounded to 5.16.
constexpr RangeRow ratesVirtex7GthChannel[] = {
    {Either, Grade("32"), {{3.2, 10.3125}, {1.6, 5.16}, {0.8, 2.58}, {0.5, 1.29}}},
    {Either, Grade("1"), {{3.2, 8}, {1.6, 4}, {0.8, 2}, {0.5, 1}}},
    {Either, Always, {}},
};
constexpr RangeRow ratesArtixUltraScalePlusGthChannel[] = {
    {Either, Grade("3"), cpllHigh},
    {Either, From(850, "2"), cpllHigh},
    {Either, From(720, "1"), cpllMiddle},
    {Either, Always, cpllNone},
};
constexpr RangeRow ratesArtixUltraScalePlusGtyChannel[] = {
    {Either, From(850, "2"), cpllHigh},
    {Either, From(720, "1"), cpllMiddle},
    {Either, Always, cpllNone},
};
// The row for 900 names no grade and stops at 8.5, though vcoKintexUltraScale lets grade 2 reach
// 6.25 GHz, enough for 12.5.
constexpr RangeRow ratesKintexUltraScaleGthChannel[] = {
    {Either, At(1000), cpllHigh},
    {Either, At(950, "2"), cpllHigh},
    {Either, At(950, "1"), cpllMiddle},
    {Either, At(900), cpllMiddle},
    {Either, Always, {}},
};
constexpr RangeRow ratesKintexUltraScaleGtyChannel[] = {
    {Either, Grade("2"), cpllHigh},
    {Either, Grade("1"), cpllMiddle},
    {Either, Always, {}},
};
constexpr RangeRow ratesKintexUltraScalePlusGthChannel[] = {
    {Either, Grade("3"), cpllHigh},
    {Either, From(850, "2"), cpllHigh},
    {Either, From(720), cpllMiddle},
    {Either, Always, cpllNone},
};
// The conditions go with vcoUltraScalePlusGty: where the VCO reaches 6.25 GHz, the rates are
// cpllHigh. Change both together.
constexpr RangeRow ratesUltraScalePlusGtyChannel[] = {
    {Either, Grade("3"), cpllHigh},
    {Either, From(720, "2"), cpllHigh},
    {Either, From(720, "1"), cpllMiddle},
    {Either, Always, cpllNone},
};
// Goes with vcoVirtexUltraScale in the same way: its 4.25 GHz row has the same condition as
// cpllMiddle here.
constexpr RangeRow ratesVirtexUltraScaleChannel[] = {
    {Either, At(950, "1"), cpllMiddle},
    {Either, Always, cpllHigh},
};

// The tables come in the order reference clocks, VCO, line rates. All three are arrays of
// RangeRow, so the compiler can't notice a swapped pair.
constexpr PllModel CPll_Kintex7 = {gtxCpll, refClocksGtx, vcoSeries7, ratesGtxChannel};
// A copy, so it follows a change to CPll_Kintex7; CPll_Virtex7_Gtx lists the same tables for
// itself and doesn't.
constexpr PllModel CPll_Zynq7000_Kintex7 = CPll_Kintex7;
constexpr PllModel CPll_Virtex7_Gtx = {gtxCpll, refClocksGtx, vcoSeries7, ratesGtxChannel};
constexpr PllModel CPll_Virtex7_Gth = {gthCpll, refClocksVirtex7Gth, vcoVirtex7GthChannel, ratesVirtex7GthChannel};
constexpr PllModel CPll_Kintex_UltraScale_Gth = {ultraScaleCpll, refClocksUltraScale, vcoKintexUltraScale, ratesKintexUltraScaleGthChannel};
constexpr PllModel CPll_Kintex_UltraScale_Gty = {ultraScaleCpll, refClocksUltraScale, vcoKintexUltraScale, ratesKintexUltraScaleGtyChannel};
constexpr PllModel CPll_Virtex_UltraScale_Gth = {ultraScaleCpll, refClocksUltraScale, vcoVirtexUltraScale, ratesVirtexUltraScaleChannel};
constexpr PllModel CPll_Virtex_UltraScale_Gty = {ultraScaleCpll, refClocksUltraScale, vcoVirtexUltraScale, ratesVirtexUltraScaleChannel};
constexpr PllModel CPll_Artix_UltraScalePlus_Gth = {ultraScaleCpll, refClocksUltraScale, vcoArtixUltraScalePlus, ratesArtixUltraScalePlusGthChannel};
constexpr PllModel CPll_Artix_UltraScalePlus_Gty = {ultraScaleCpll, refClocksUltraScale, vcoArtixUltraScalePlus, ratesArtixUltraScalePlusGtyChannel};
constexpr PllModel CPll_Kintex_UltraScalePlus_Gth = {ultraScaleCpll, refClocksUltraScale, vcoKintexUltraScalePlusGth, ratesKintexUltraScalePlusGthChannel};
constexpr PllModel CPll_Kintex_UltraScalePlus_Gty = {ultraScaleCpll, refClocksUltraScale, vcoUltraScalePlusGty, ratesUltraScalePlusGtyChannel};
constexpr PllModel CPll_Virtex_UltraScalePlus_Gty = {ultraScaleCpll, refClocksVirtexGty, vcoUltraScalePlusGty, ratesUltraScalePlusGtyChannel};
// The Zynq models copy the Kintex ones and have to stay below them.
constexpr PllModel CPll_Zynq_UltraScalePlus_Gth = CPll_Kintex_UltraScalePlus_Gth;
constexpr PllModel CPll_Zynq_UltraScalePlus_Gty = CPll_Kintex_UltraScalePlus_Gty;

// clang-format on
