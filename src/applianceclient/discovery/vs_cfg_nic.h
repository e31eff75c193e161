#pragma once

#include <QHostAddress>

/// A network interface as an appliance describes it.
class VsCfgNic
{
public:
    VsCfgNic() = default;
    VsCfgNic(const QString &name, const QHostAddress &address, const QHostAddress &subnet,
             const QHostAddress &gateway, bool fixedAddress)
        : name(name), fixedAddress(fixedAddress), address(address), subnet(subnet), gateway(gateway)
    {
    }

    QString getName() const { return name; }
    bool getFixedAddress() const { return fixedAddress; }
    QHostAddress getAddress() const { return address; }
    void setAddress(const QHostAddress &value) { address = value; }
    QHostAddress getSubnet() const { return subnet; }
    void setSubnet(const QHostAddress &value) { subnet = value; }
    QHostAddress getGateway() const { return gateway; }
    void setGateway(const QHostAddress &value) { gateway = value; }

    friend QDataStream &operator>>(QDataStream &stream, VsCfgNic &nic);

private:
    QString name;
    bool fixedAddress = true;
    QHostAddress address;
    QHostAddress subnet;
    QHostAddress gateway;
};
