#pragma once

#include <memory>
#include <QColor>
#include <QList>
#include <QString>

/// How the samples of an analog wave become a curve.
struct CfgAnalogWave {
    bool rangeAutomatic = true; // the whole range of the wave's width
    // The limits of a fixed range. For a signed radix 2^(width - 1) is added, so that they are never
    // negative.
    quint64 rangeMinimum = 0;
    quint64 rangeMaximum = 0;
    quint32 radix = 0; // for which a fixed range was chosen; 0 stands for the wave's radix

    bool operator==(const CfgAnalogWave &) const = default;
};

/// What the waves configuration keeps of one row from one session to the next.
struct CfgRow {
    QString name; // as the user calls it
    quint32 height;
    bool expanded = false;
    QColor nameColor = Qt::white;

    // Of a wave only.
    quint32 signalId = 0;
    QString sdfName; // as the database calls the signal
    quint32 widthInBits = 1;
    quint32 radix = 2;
    bool analog = false;
    bool swappedBus = false;
    QColor valueColor = Qt::white;
    QColor waveColor;
    CfgAnalogWave analogWave;

    /// With the height and the wave colour that the user's settings name now.
    CfgRow();
};

struct StoredRow;
using StoredRows = QList<std::shared_ptr<const StoredRow>>;

/// A row and all that is inside it, as they stood at one moment. Rows that didn't change since are shared
/// with the moments before.
struct StoredRow {
    quint32 type; // CfgObject::ObjectType
    CfgRow row;
    StoredRows children;
};
