#pragma once

#include "foundation/logging/log_message_type.h"

#include <QObject>

class QUdpSocket;
class VivadoIntf;

/// The datagrams by which a running vendor tool and this program find each other.
class InitClt : public QObject
{
    Q_OBJECT

public:
    /// What the vendor tools of this account offer is linked there.
    explicit InitClt(VivadoIntf &link) : link(link) {}

    /// Listens from now on, and tells the vendor tools that this program is there.
    void ConnectUdpSocket();
    /// Tells them that it goes, and heeds no more offers.
    void AppClosed();

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox = false);
    void RaiseWindow();

private:
    void ReadOffers();

    VivadoIntf &link;
    QUdpSocket *socket = nullptr;
    bool closing = false;
};
