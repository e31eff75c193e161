#include "wave_cfg.h"

#include "signal_info.h"

WaveCfg::WaveCfg(const SignalInfo &signal) : WaveCfg()
{
    row.signalId = signal.getId();
    row.name = row.sdfName = signal.getName();
    row.widthInBits = signal.getWidthInBits();
    row.swappedBus = signal.getSwappedBus();
}
