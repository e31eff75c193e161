#pragma once

#include <QList>
#include <QString>

/// Where a capture runs: the appliance or probe, the logical unit on it, and the capture units of that.
class CaptureTarget
{
public:
    /// Stands for a logical unit or capture unit that isn't set.
    static constexpr quint32 none = ~0u;

    CaptureTarget() = default;
    CaptureTarget(const QString &deviceSerialNr, quint32 logicalUnit, quint32 captureUnitIndex)
        : deviceSerialNr(deviceSerialNr), logicalUnit(logicalUnit)
    {
        if (captureUnitIndex != none)
            AddCaptureUnitIndex(captureUnitIndex);
    }

    QString getDeviceSerialNr() const { return deviceSerialNr; }
    void setDeviceSerialNr(const QString &value) { deviceSerialNr = value; }
    quint32 getLogicalUnit() const { return logicalUnit; }

    void AddCaptureUnitIndex(quint32 index) { captureUnitIndices.append(index); }
    quint32 CaptureUnitIndexCount() const { return quint32(captureUnitIndices.size()); }
    quint32 CaptureUnitIndexAt(quint32 position) const { return captureUnitIndices.value(position, none); }

private:
    QString deviceSerialNr;
    quint32 logicalUnit = none;
    QList<quint32> captureUnitIndices;
};
