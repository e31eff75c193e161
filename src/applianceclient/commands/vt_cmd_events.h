/*
 * Packs what an appliance sends unasked into commands, so that news travels the same way as
 * requests. Whoever receives the news creates the fitting class, fills it through the setters and
 * hands it over. The classes only store: they draw no conclusions from their fields. News of a
 * debug core shares a base that says where it comes from, by serial number and logical unit, since
 * these commands hold no pointer to a link.
 */
#pragma once

#include "applianceclient/commands/vt_cmd.h"

#include <QHostAddress>

// What an appliance reports by itself.

class VtCmdVantelIrq : public VtCmd
{
public:
    // The creator chooses the thread type, whereas the news of debug cores and USB probes uses the
    // default QueueThread.
    explicit VtCmdVantelIrq(ThreadType threadType) : VtCmd(VantelIrq, threadType) {}

    QHostAddress getIpAddress() const { return ipAddress; }
    void setIpAddress(const QHostAddress &value) { ipAddress = value; }
    quint32 getPortNr() const { return portNr; }
    void setPortNr(quint32 value) { portNr = value; }
    quint32 getIrqSource() const { return irqSource; }
    void setIrqSource(quint32 value) { irqSource = value; }

    void Dump(QString &text) const override;

private:
    QHostAddress ipAddress;
    quint32 portNr = 0;
    quint32 irqSource = 0;
};

/// A line for the log.
class VtCmdHwUnitMsg : public VtCmd
{
public:
    // The numbers are not contiguous: 5 has no name and Debug is 6. A number cast to this type
    // therefore needs a default branch in a switch.
    enum Type : quint32 { Information = 1, Warning = 2, Error = 3, CriticalError = 4, Debug = 6 };

    explicit VtCmdHwUnitMsg(ThreadType threadType) : VtCmd(HwUnitMsg, threadType) {}

    /// The type of the message; that of the command is ZemCmd::getType.
    Type getType() const { return type; }
    void setType(Type value) { type = value; }
    quint32 getErrCode() const { return errCode; }
    void setErrCode(quint32 value) { errCode = value; }
    QString getMessage() const { return message; }
    void setMessage(const QString &value) { message = value; }

private:
    // Separate from the command's own type, which the constructor sets to HwUnitMsg. Without
    // setType a message counts as information.
    Type type = Information;
    quint32 errCode = 0;
    QString message;
};

/// News of the debug core at a logical unit.
class VtCmdCoreNews : public VtCmd
{
public:
    using VtCmd::VtCmd;

    /// That of the appliance.
    QString getSerialNr() const { return serialNr; }
    // Needed together with the logical unit's uuid to tell the source, as the command carries no
    // link from which to read the appliance.
    void setSerialNr(const QString &value) { serialNr = value; }
    quint32 getLogicalUnitUuid() const { return logicalUnitUuid; }
    void setLogicalUnitUuid(quint32 value) { logicalUnitUuid = value; }

private:
    QString serialNr;
    quint32 logicalUnitUuid = 0;
};

/// The link between a logical unit and its debug core went up or down.
class VtCmdIpLinkState : public VtCmdCoreNews
{
public:
    VtCmdIpLinkState() : VtCmdCoreNews(IpLinkState) {}

    bool getLinkUp() const { return linkUp; }
    void setLinkUp(bool value) { linkUp = value; }

    void Dump(QString &text) const override;

private:
    bool linkUp = false;
};

/// The debug core that a logical unit found, beside the one that its project names.
class VtCmdIpInfo : public VtCmdCoreNews
{
public:
    VtCmdIpInfo() : VtCmdCoreNews(IpInfo) {}

    // Stored as told and not derived: setting ipUuid and projectIpUuid to the same text leaves
    // this false until its setter is called. The same holds for matchingEcoId and the two eco ids.
    bool getMatchingIpUuid() const { return matchingIpUuid; }
    void setMatchingIpUuid(bool value) { matchingIpUuid = value; }
    QString getIpUuid() const { return ipUuid; }
    void setIpUuid(const QString &value) { ipUuid = value; }
    bool getEcoCompatible() const { return ecoCompatible; }
    void setEcoCompatible(bool value) { ecoCompatible = value; }
    bool getMatchingEcoId() const { return matchingEcoId; }
    void setMatchingEcoId(bool value) { matchingEcoId = value; }
    quint16 getEcoId() const { return ecoId; }
    void setEcoId(quint16 value) { ecoId = value; }
    QString getProjectIpUuid() const { return projectIpUuid; }
    void setProjectIpUuid(const QString &value) { projectIpUuid = value; }
    quint16 getProjectEcoId() const { return projectEcoId; }
    void setProjectEcoId(quint16 value) { projectEcoId = value; }

    void Dump(QString &text) const override;

private:
    bool matchingIpUuid = false;
    QString ipUuid;
    bool ecoCompatible = false;
    bool matchingEcoId = false;
    // Holds 0 to 65535; a larger number would lose its upper bits on the way into the setter. 0 is
    // also the value before any was set.
    quint16 ecoId = 0;
    QString projectIpUuid;
    quint16 projectEcoId = 0;
};

/// A USB probe came or went.
class VtCmdUsbRuvirEvent : public VtCmd
{
public:
    VtCmdUsbRuvirEvent() : VtCmd(UsbRuvirEvent) {}

    // Two separate flags and not one state: both are false at first, and setting one leaves the
    // other alone, so the creator sets the one that applies.
    bool getAttached() const { return attached; }
    void setAttached(bool value) { attached = value; }
    bool getDetached() const { return detached; }
    void setDetached(bool value) { detached = value; }
    QString getName() const { return name; }
    void setName(const QString &value) { name = value; }
    quint32 getVendorid() const { return vendorid; }
    void setVendorid(quint32 value) { vendorid = value; }
    quint32 getProductid() const { return productid; }
    void setProductid(quint32 value) { productid = value; }

private:
    bool attached = false;
    bool detached = false;
    QString name;
    // Wider than needed, as vendor and product ids in USB have 16 bits.
    quint32 vendorid = 0;
    quint32 productid = 0;
};
