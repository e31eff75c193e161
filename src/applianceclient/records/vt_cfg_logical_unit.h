#pragma once

#include "applianceclient/records/vt_cfg_lock.h"

#include <QList>
#include <QString>

/// A capture unit as the appliance reports it.
class VtCfgCaptureUnit
{
public:
    quint32 getUuid() const { return uuid; }
    void setUuid(quint32 value) { uuid = value; }
    quint32 getSize() const { return size; }
    void setSize(quint32 value) { size = value; }
    quint32 getIndex() const { return index; }
    void setIndex(quint32 value) { index = value; }

private:
    quint32 uuid = 0;
    quint32 size = 0;
    quint32 index = 0;
};

/// A share of an appliance's connectors, lanes and memory, to which one debug core is linked.
class VtCfgLogicalUnit
{
public:
    struct ConnectorId {
        quint16 slotNr = 0;
        quint16 connectorNr = 0;
    };
    enum EqualizationType : qint32 { LPM = 0, DFE = 1 };

    // What the appliance reports.
    quint32 getUuid() const { return uuid; }
    void setUuid(quint32 value) { uuid = value; }
    QString getName() const { return name; }
    void setName(const QString &value) { name = value; }
    QString getNotes() const { return notes; }
    void setNotes(const QString &value) { notes = value; }
    /// In MiB.
    quint32 getMemory() const { return memory; }
    void setMemory(quint32 value) { memory = value; }
    QList<quint8> getUsedLanes() const { return usedLanes; }
    void setUsedLanes(const QList<quint8> &value) { usedLanes = value; }
    QList<ConnectorId> getConnectorIds() const { return connectorIds; }
    void addConnectorId(ConnectorId id) { connectorIds = getConnectorIds() << id; }
    int CaptureUnitCount() const { return int(captureUnits.Get().size()); }
    void AddCaptureUnit(const VtCfgCaptureUnit &unit) { captureUnits = captureUnits.Get() << unit; }

    // What the program sets before it sends a project. Rates are in hertz.
    QString getProjectFileName() const { return projectFileName; }
    void setProjectFileName(const QString &value) { projectFileName = value; }
    QByteArray getProjectFileContent() const { return projectFileContent; }
    void setProjectFileContent(const QByteArray &value) { projectFileContent = value; }
    quint64 getTxLaneRate() const { return txLaneRate; }
    void setTxLaneRate(quint64 value) { txLaneRate = value; }
    quint64 getRxLaneRate() const { return rxLaneRate; }
    void setRxLaneRate(quint64 value) { rxLaneRate = value; }
    QString getTransceiverType() const { return transceiverType; }
    void setTransceiverType(const QString &value) { transceiverType = value; }
    quint32 getNrOfLanes() const { return nrOfLanes; }
    void setNrOfLanes(quint32 value) { nrOfLanes = value; }
    EqualizationType getEqualizationType() const { return equalizationType; }
    void setEqualizationType(EqualizationType value) { equalizationType = value; }

private:
    Guarded<quint32> uuid;
    Guarded<QString> name;
    Guarded<QString> notes;
    Guarded<quint32> memory;
    Guarded<QList<quint8>> usedLanes;
    Guarded<QString> projectFileName;
    Guarded<QByteArray> projectFileContent;
    Guarded<quint64> txLaneRate;
    Guarded<quint64> rxLaneRate;
    Guarded<QString> transceiverType;
    Guarded<quint32> nrOfLanes;
    Guarded<EqualizationType> equalizationType = DFE;
    Guarded<QList<ConnectorId>> connectorIds;
    Guarded<QList<VtCfgCaptureUnit>> captureUnits;
};
