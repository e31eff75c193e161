#include "waveviewer/model/wave_cfg.h"

#include "signaldb/decoder/value_type.h"
#include "signaldb/format/signal_info.h"
#include "waveviewer/model/sdf_intf.h"

#include <algorithm>

WaveCfg::WaveCfg(const SignalInfo &signal) : WaveCfg()
{
    row.signalId = signal.getId();
    row.name = SdfIntf::OwnName(signal);
    row.sdfName = signal.getName();
    row.widthInBits = signal.getWidthInBits();
    row.swappedBus = signal.getSwappedBus();
}

void WaveCfg::setSdfName(const QString &value)
{
    if (row.name == row.sdfName)
        setName(value);
    Change(row.sdfName, value);
}

void WaveCfg::setWidthInBits(quint32 value)
{
    const auto zero = [](quint32 width) { return width > 0 && width <= 64 ? 1ULL << (width - 1) : 0; };
    CfgAnalogWave range = row.analogWave;
    if (value != row.widthInBits && !range.rangeAutomatic && IsSigned(AnalogRadix())) {
        for (quint64 *limit : {&range.rangeMinimum, &range.rangeMaximum}) // which may be too low for it now
            *limit = std::max(*limit + zero(value), zero(row.widthInBits)) - zero(row.widthInBits);
        setCfgAnalogWave(range);
    }
    Change(row.widthInBits, value);
}
