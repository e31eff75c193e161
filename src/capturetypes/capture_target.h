#pragma once

#include <functional>
#include <QList>
#include <QString>

/// Where a capture runs: the appliance or probe, the session and the logical unit there, and the capture
/// units of that. Sessions may share a logical unit.
class CaptureTarget
{
public:
    /// Stands for a session, logical unit or capture unit that isn't set.
    static constexpr quint32 none = ~0u;

    CaptureTarget() = default;
    CaptureTarget(const QString &deviceSerialNr, quint32 logicalUnit, quint32 captureUnitIndex,
                  quint32 session = none)
        : deviceSerialNr(deviceSerialNr), session(session), logicalUnit(logicalUnit)
    {
        if (captureUnitIndex != none)
            AddCaptureUnitIndex(captureUnitIndex);
    }

    QString getDeviceSerialNr() const { return deviceSerialNr; }
    void setDeviceSerialNr(const QString &value) { deviceSerialNr = value; }
    quint32 getSession() const { return session; }
    quint32 getLogicalUnit() const { return logicalUnit; }

    void AddCaptureUnitIndex(quint32 index) { captureUnitIndices.append(index); }
    quint32 CaptureUnitIndexCount() const { return quint32(captureUnitIndices.size()); }
    quint32 CaptureUnitIndexAt(quint32 position) const { return captureUnitIndices.value(position, none); }

private:
    QString deviceSerialNr;
    quint32 session = none;
    quint32 logicalUnit = none;
    QList<quint32> captureUnitIndices;
};

/// Chooses captures by where they run.
using CaptureFilter = std::function<bool(const CaptureTarget &)>;
inline bool AllCaptures(const CaptureTarget &) { return true; }
