#pragma once

#include "foundation/logging/log_message_type.h"

#include <QObject>
#include <QStringList>

class QUdpSocket;

/// The datagrams by which a running vendor tool and this program find each other.
class InitClt : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Listens from now on, and tells the vendor tools that this program is there.
    void ConnectUdpSocket();
    /// Tells them that it goes, and heeds no more offers.
    void AppClosed();

public slots:
    /// Answers LinkToVivado.
    void LinkToVivadoAckSlot(bool linked);

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox = false);
    void RaiseWindow();
    /// A vendor tool of this account offers its Tcl server.
    void LinkToVivado(const QStringList &addresses, qint32 port);

private:
    void ReadOffers();

    QUdpSocket *socket = nullptr;
    qint32 offeredPort = 0; // of the offer that awaits its answer
    bool closing = false;
};
