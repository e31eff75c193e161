#include "vendortool/links/init_clt.h"

#include "foundation/logging/log_message_type.h"
#include "vendortool/links/link_datagram.h"
#include "vendortool/links/link_keys.h"
#include "vendortool/links/vivado_intf.h"

#include <QCoreApplication>

void InitClt::ConnectUdpSocket()
{
    if (socket)
        return;
    socket = new QUdpSocket(this);
    connect(socket, &QUdpSocket::readyRead, this, &InitClt::ReadOffers);
    if (!LinkDatagram::Listen(*socket, LinkDatagram::programsPort))
        emit Log(tr("The button in Vivado won't find this window: UDP port %1 can't be used. %2.")
                     .arg(LinkDatagram::programsPort)
                     .arg(socket->errorString()),
                 LogMessage::Warning);
    LinkDatagram{LinkDatagram::started, QCoreApplication::applicationPid()}.SendTo(LinkDatagram::toolsPort);
}

void InitClt::AppClosed()
{
    closing = true;
    LinkDatagram{LinkDatagram::closed, QCoreApplication::applicationPid()}.SendTo(LinkDatagram::toolsPort);
}

void InitClt::ReadOffers()
{
    while (socket->hasPendingDatagrams()) {
        const LinkDatagram datagram = LinkDatagram::Receive(*socket);
        const quint16 port = quint16(datagram.number);
        if (closing || datagram.word != LinkDatagram::offer || !LinkKeys::OfServer(port))
            continue;
        const bool linked = link.Connect({"127.0.0.1"}, port) == 0;
        LinkDatagram{linked ? LinkDatagram::yes : LinkDatagram::no, port}.SendTo(LinkDatagram::toolsPort);
        if (linked)
            emit RaiseWindow();
    }
}
