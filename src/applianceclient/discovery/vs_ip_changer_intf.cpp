#include "applianceclient/discovery/vs_ip_changer_intf.h"

#include "applianceclient/discovery/socket_exchange.h"
#include "capturetypes/zem_err_codes.h"

constexpr int connectMs = 1000;
constexpr int queryMs = 1000;
constexpr int changeMs = 3000;

ZemRes VsIpChangerIntf::GetIpSettings(const QString &nicName, QHostAddress &address, QHostAddress &subnet,
                                      QHostAddress &gateway) const
{
    QString kind, texts[3];
    const Exchange outcome = RequestReply(service, port, MakeMessage(QString("GetIp"), nicName), connectMs,
                                          queryMs, [&](QDataStream &reply) {
                                              reply >> kind >> texts[0] >> texts[1] >> texts[2];
                                              return kind == "GetIpReply";
                                          });
    if (outcome != Exchange::Replied)
        return ZemErrCodes::Failure(outcome == Exchange::NoConnection ? ZemErrCodes::IpChangerConnect
                                                                      : ZemErrCodes::IpChangerTalk);
    address = QHostAddress(texts[0]);
    subnet = QHostAddress(texts[1]);
    gateway = QHostAddress(texts[2]);
    return {};
}

bool VsIpChangerIntf::SetIpAddressThread(VsCfgNic *nic, const QHostAddress &address,
                                         const QHostAddress &subnet, const QHostAddress &gateway) const
{
    const QByteArray request = MakeMessage(QString("SetIp"), nic->getName(), address.toString(),
                                           subnet.toString(), gateway.toString());
    QString kind;
    bool success = false;
    const Exchange outcome =
        RequestReply(service, port, request, connectMs, changeMs, [&](QDataStream &reply) {
            reply >> kind >> success;
            return kind == "SetIpReply";
        });
    if (outcome != Exchange::Replied || !success)
        return false;
    nic->setAddress(address);
    nic->setSubnet(subnet);
    nic->setGateway(gateway);
    return true;
}
