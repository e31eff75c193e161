#pragma once

#include "applianceclient/records/record_list.h"
#include "applianceclient/records/vt_cfg_link.h"

#include <QHostAddress>

/// A network interface of an appliance, with this program's logins through it.
class VtCfgNic
{
public:
    explicit VtCfgNic(VtCfgVantel *vantel) : cfgVantel(vantel) {}
    Q_DISABLE_COPY_MOVE(VtCfgNic)

    VtCfgVantel *getCfgVantel() const { return cfgVantel; }
    void setCfgVantel(VtCfgVantel *value) { cfgVantel = value; }
    QString getName() const { return name; }
    void setName(const QString &value) { name = value; }
    QHostAddress getAddress() const { return address; }
    void setAddress(const QHostAddress &value) { address = value; }
    QHostAddress getSubnet() const { return subnet; }
    void setSubnet(const QHostAddress &value) { subnet = value; }
    QHostAddress getGateway() const { return gateway; }
    void setGateway(const QHostAddress &value) { gateway = value; }
    bool getFixedAddress() const { return fixedAddress; }
    void setFixedAddress(bool value) { fixedAddress = value; }
    /// The last discovery found this interface.
    bool getOnline() const { return online; }
    void setOnline(bool value) { online = value; }
    /// The last discovery got its answer from this very address.
    bool getAccessible() const { return accessible; }
    void setAccessible(bool value) { accessible = value; }

    /// Without append, the link replaces an only link that has no session yet.
    VtCfgLink *AddLink(std::unique_ptr<VtCfgLink> link, bool append);
    /// Whether the link was listed.
    bool DeleteLink(VtCfgLink *link) { return links.Drop(link); }
    int LinkCount() const { return links.Count(); }
    void GetLinks(QList<VtCfgLink *> &list) const { list += links.All(); }

    void StoreElements(QDomDocument *document, QDomElement *parent) const;
    void ReadElements(const QDomElement *element);

private:
    Guarded<VtCfgVantel *> cfgVantel;
    Guarded<QString> name;
    Guarded<QHostAddress> address;
    Guarded<QHostAddress> subnet;
    Guarded<QHostAddress> gateway;
    Guarded<bool> fixedAddress;
    Guarded<bool> online;
    Guarded<bool> accessible;
    RecordList<VtCfgLink> links;
};
