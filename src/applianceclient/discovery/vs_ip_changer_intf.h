#pragma once

#include "applianceclient/discovery/vs_cfg_nic.h"
#include "foundation/results/zem_res.h"

/// Asks the service that reads and sets the addresses of this machine for the appliance software. Calls
/// block.
class VsIpChangerIntf
{
public:
    explicit VsIpChangerIntf(const QHostAddress &service = QHostAddress::LocalHost, quint16 port = 4000)
        : service(service), port(port)
    {
    }

    /// After a failure the three addresses are as they were.
    ZemRes GetIpSettings(const QString &nicName, QHostAddress &address, QHostAddress &subnet,
                         QHostAddress &gateway) const;

    /// Whether the service confirmed. Only then does the record take the addresses.
    bool SetIpAddressThread(VsCfgNic *nic, const QHostAddress &address, const QHostAddress &subnet,
                            const QHostAddress &gateway) const;

private:
    QHostAddress service;
    quint16 port;
};
