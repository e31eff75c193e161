#pragma once

#include "applianceclient/records/vt_cfg_logical_unit.h"

#include <QByteArray>
#include <QMap>

/// The MiB of capture memory, by the index of the capture unit.
using CaptureMemoryMap = QMap<unsigned, unsigned>;

/// A project on its way to a logical unit, with what the appliance needs to bring the link to the core up.
struct ProjectFileTransfer {
    unsigned sessionUuid = 0;
    unsigned logicalUnitUuid = 0;
    QString fileName; // without its folder
    QByteArray content;
    quint64 txLaneRate = 0; // in hertz
    quint64 rxLaneRate = 0;
    unsigned nrOfLanes = 0;
    QString xceiverType;
    VtCfgLogicalUnit::EqualizationType xceiverEqual{};
    CaptureMemoryMap memoryAllocation;
    QString ipUuid; // without braces
    quint16 ecoId = 0;
    bool ibertMode = false;
    unsigned ipType = 0;
};
