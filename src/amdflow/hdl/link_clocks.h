#pragma once

#include "fpga/transceivers/pll_attributes.h"

#include <optional>

class CfgDBLinkSettings;

/// The line rate towards the debug core, in bits per second; 0 without a division.
double DownstreamLineRate(const CfgDBLinkSettings &link);

/// The clock that runs while the transceivers start up: the reference clock, divided by both numbers.
struct FreeRunningClock {
    explicit FreeRunningClock(const CfgDBLinkSettings &link)
        : FreeRunningClock(link, DownstreamLineRate(link))
    {
    }
    FreeRunningClock(const CfgDBLinkSettings &link, double downstreamRate);

    int refClkDivRatio = 1; // in the reference clock's buffer: 1 or 2
    int clkDivRatio = 1;    // behind it
    double megahertz = 0;
};

/// The PLL that makes the link's line rate in the engineer's FPGA.
struct LinkPll {
    /// Chooses it anew and notes that in the settings, since no copy and no project file keeps the choice.
    explicit LinkPll(CfgDBLinkSettings &link);

    QString problem; // why no core can be built with it; never on Versal, whose wizard finds the dividers
    QString name;    // "CPLL", "QPLL", ...
    quint32 index = 0;
    quint32 outputIndex = 0;
    PllParameters parameters;
    std::optional<PllAttributes> attributes;
};
