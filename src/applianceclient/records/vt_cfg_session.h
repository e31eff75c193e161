#pragma once

#include "applianceclient/records/record_list.h"
#include "applianceclient/records/vt_cfg_client.h"
#include "applianceclient/records/vt_cfg_logical_unit.h"

#include <QStringList>
#include <QUuid>

class QDomDocument;
class QDomElement;

/// Who uses a session at the moment.
class VtCfgSessionState
{
public:
    bool getInUse() const { return inUse; }
    void setInUse(bool value) { inUse = value; }
    QString getUser() const { return user; }
    void setUser(const QString &value) { user = value; }
    QString getClientName() const { return clientName; }
    void setClientName(const QString &value) { clientName = value; }
    QUuid getClientUuid() const { return clientUuid; }
    void setClientUuid(const QUuid &value) { clientUuid = value; }
    /// Whether it is this program.
    bool IsOwn() const { return getInUse() && getClientUuid() == VtCfgClient::getInstance()->getUuid(); }

private:
    Guarded<bool> inUse;
    Guarded<QString> user;
    Guarded<QString> clientName;
    Guarded<QUuid> clientUuid;
};

/// A session of an appliance: the logical units that a client takes together. A copy has units of its own.
class VtCfgSession
{
public:
    quint32 getUuid() const { return uuid; }
    void setUuid(quint32 value) { uuid = value; }
    QString getName() const { return name; }
    void setName(const QString &value) { name = value; }
    QString getNotes() const { return notes; }
    void setNotes(const QString &value) { notes = value; }

    int LogicalUnitCount() const { return logicalUnits.Count(); }
    VtCfgLogicalUnit *AddLogicalUnit(std::unique_ptr<VtCfgLogicalUnit> unit)
    {
        return logicalUnits.Append(std::move(unit));
    }
    QList<VtCfgLogicalUnit *> getLogicalUnits() const { return logicalUnits.All(); }
    // Null when there is none.
    VtCfgLogicalUnit *LogicalUnitByIndex(int index) const { return logicalUnits.At(index); }
    VtCfgLogicalUnit *LogicalUnitByUuid(quint32 unitUuid) const;
    VtCfgLogicalUnit *LogicalUnitByName(const QString &unitName) const;

    VtCfgSessionState &getState() { return state; }
    const VtCfgSessionState &getState() const { return state; }

    bool getAllowAllUsers() const { return allowAllUsers; }
    void setAllowAllUsers(bool value) { allowAllUsers = value; }
    QStringList getAllowedUsers() const { return allowedUsers; }
    void setAllowedUser(const QStringList &value) { allowedUsers = value; }
    bool getIsFunctional() const { return isFunctional; }
    void setIsFunctional(bool value) { isFunctional = value; }
    QString getStatusMessage() const { return statusMessage; }
    void setStatusMessage(const QString &value) { statusMessage = value; }

    void StoreElements(QDomDocument *document, QDomElement *parent) const;
    void ReadElements(const QDomElement *element);

private:
    Guarded<quint32> uuid;
    Guarded<QString> name;
    Guarded<QString> notes;
    Guarded<bool> allowAllUsers;
    Guarded<bool> isFunctional = true;
    Guarded<QString> statusMessage;
    Guarded<QStringList> allowedUsers;
    RecordList<VtCfgLogicalUnit> logicalUnits;
    VtCfgSessionState state;
};
