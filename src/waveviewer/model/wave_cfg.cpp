#include "waveviewer/model/wave_cfg.h"

#include "signaldb/decoder/value_type.h"
#include "signaldb/format/signal_info.h"

WaveCfg::WaveCfg(const SignalInfo &signal) : WaveCfg()
{
    row.signalId = signal.getId();
    row.name = row.sdfName = signal.getName();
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
    if (CfgAnalogWave range = row.analogWave; !range.rangeAutomatic && IsSigned(AnalogRadix())) {
        range.rangeMinimum += zero(value) - zero(row.widthInBits);
        range.rangeMaximum += zero(value) - zero(row.widthInBits);
        setCfgAnalogWave(range);
    }
    Change(row.widthInBits, value);
}
