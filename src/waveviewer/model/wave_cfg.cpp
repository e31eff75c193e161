#include "waveviewer/model/wave_cfg.h"

#include "signaldb/format/signal_info.h"

WaveCfg::WaveCfg(const SignalInfo &signal) : WaveCfg()
{
    row.signalId = signal.getId();
    row.name = row.sdfName = signal.getName();
    row.widthInBits = signal.getWidthInBits();
    row.swappedBus = signal.getSwappedBus();
}
