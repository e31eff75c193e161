#pragma once

#include "waveviewer/model/cfg_object.h"

class SignalInfo;

/// A row that shows a signal: a bit, or a bus with its bits inside.
class WaveCfg : public CfgObject
{
public:
    WaveCfg() : CfgObject(Wave) {}
    /// A signal of the database under its own name.
    explicit WaveCfg(const SignalInfo &signal);

    quint32 getSignalId() const { return row.signalId; }
    void setSignalId(quint32 value) { Change(row.signalId, value); }
    /// The signal's name in the database, whatever the user calls the row.
    QString getSdfName() const { return row.sdfName; }
    /// A row that goes by it takes the new one, too.
    void setSdfName(const QString &value);
    quint32 getWidthInBits() const { return row.widthInBits; }
    /// A curve keeps the range that the user reads.
    void setWidthInBits(quint32 value);
    quint32 getWidthInBytes() const { return (row.widthInBits + 7) / 8; }

    /// A ValueRadix.
    quint32 getRadix() const { return row.radix; }
    void setRadix(quint32 value) { Change(row.radix, value); }
    /// Drawn as a curve.
    bool getAnalog() const { return row.analog; }
    void setAnalog(bool value) { Change(row.analog, value); }
    const CfgAnalogWave &getCfgAnalogWave() const { return row.analogWave; }
    void setCfgAnalogWave(const CfgAnalogWave &value) { Change(row.analogWave, value); }
    /// What the curve goes by: the radix of the values, or the one for which its range was chosen.
    quint32 AnalogRadix() const
    {
        const CfgAnalogWave &range = row.analogWave;
        return range.rangeAutomatic || range.radix == 0 ? row.radix : range.radix;
    }
    /// The bits stand in reverse.
    bool getSwappedBus() const { return row.swappedBus; }
    void setSwappedBus(bool value) { Change(row.swappedBus, value); }
    QColor getValueColor() const { return row.valueColor; }
    void setValueColor(const QColor &value) { Change(row.valueColor, value); }
    QColor getWaveColor() const { return row.waveColor; }
    void setWaveColor(const QColor &value) { Change(row.waveColor, value); }

    /// What the value column shows.
    QString getValueCurrent() const { return valueCurrent; }
    void setValueCurrent(const QString &value) { valueCurrent = value; }

private:
    QString valueCurrent;
};

/// The row if it is a wave, else null; null for null.
inline WaveCfg *AsWave(CfgObject *row)
{
    return row && row->getObjectType() == CfgObject::Wave ? static_cast<WaveCfg *>(row) : nullptr;
}
inline const WaveCfg *AsWave(const CfgObject *row)
{
    return row && row->getObjectType() == CfgObject::Wave ? static_cast<const WaveCfg *>(row) : nullptr;
}
