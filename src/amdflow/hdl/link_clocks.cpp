#include "amdflow/hdl/link_clocks.h"

#include "config/link/cfg_db_link_settings.h"
#include "fpga/catalogue/frequency_units.h"
#include "fpga/transceivers/mgt_xil.h"

#include <cmath>
#include <QObject>

/// The smallest divider that brings the frequency, in whole hertz, below the limit; 1 when none does.
static int DividerBelow(double frequency, double limit)
{
    const double divider = limit > 0 ? std::floor(frequency / std::ceil(limit)) + 1 : 1;
    return divider > 1 ? int(std::min(divider, 1e9)) : 1;
}

double DownstreamLineRate(const CfgDBLinkSettings &link)
{
    const quint32 division = link.DownstreamSettings()->LinkRateDivision();
    return division == 0 ? 0 : double(link.RefClockSettings()->LineRate()) / division;
}

FreeRunningClock::FreeRunningClock(const CfgDBLinkSettings &link, double downstreamRate)
{
    constexpr double versalMaximum = 300e6;
    constexpr double startUpMaximum = 100e6;
    constexpr int largestBufferDivider = 8;

    const CfgDBFpgaType &fpga = *link.FpgaType();
    const double refClock = link.RefClockSettings()->Frequency();
    const quint64 rate = link.RefClockSettings()->LineRate();
    const double txUserClock = double(rate / link.UpstreamSettings()->MgtUserDataWidth(rate));
    const double rxUserClock =
        downstreamRate / link.DownstreamSettings()->MgtUserDataWidth(quint64(downstreamRate));

    clkDivRatio =
        DividerBelow(refClock, fpga.IsVersal() ? versalMaximum + 1 : std::min(txUserClock, rxUserClock));
    if (clkDivRatio > largestBufferDivider && !fpga.IsSeriesSeven()) {
        clkDivRatio = (clkDivRatio + 1) / 2;
        refClkDivRatio = 2;
    }
    if (!fpga.IsVersal())
        clkDivRatio = std::max(clkDivRatio, DividerBelow(txUserClock, startUpMaximum + 1));
    megahertz = refClock / 1e6 / clkDivRatio / refClkDivRatio;
}

LinkPll::LinkPll(CfgDBLinkSettings &link)
{
    const double frequency = link.RefClockSettings()->Frequency();
    const quint64 refClock = frequency > 0 && frequency < 1e18 ? quint64(frequency) : 0;
    const quint64 rate = link.RefClockSettings()->LineRate();

    MgtXil model(MgtXil::IP);
    model.SetCfg(&link);
    attributes = model.GetPllAttributes(refClock, rate);
    name = model.GetPllName();
    index = model.QPllIndex();
    outputIndex = model.QPllOutputIndex();
    const bool found = model.GetPllParams(refClock, rate, parameters) == 0 && attributes;
    if (!found && !link.FpgaType()->IsVersal())
        problem = QObject::tr("No PLL of the transceivers makes %1 Gb/s from a reference clock of %2 MHz.")
                      .arg(HzUInt2GHzStr(rate), HzReal2MHzStr(frequency));
}
