#include "applianceclient/discovery/socket_exchange.h"

#include <QDeadlineTimer>
#include <QNetworkProxy>
#include <QTcpSocket>

constexpr qsizetype longestReply = 1 << 20;

Exchange RequestReply(const QHostAddress &address, quint16 port, const QByteArray &request, int connectMs,
                      int replyMs, const std::function<bool(QDataStream &)> &read)
{
    QTcpSocket socket;
    socket.setProxy(QNetworkProxy::NoProxy);
    socket.connectToHost(address, port);
    if (!socket.waitForConnected(connectMs))
        return Exchange::NoConnection;

    socket.write(request);
    const QDeadlineTimer deadline(replyMs);
    QByteArray received;
    while (received.size() < longestReply && !deadline.hasExpired() &&
           socket.waitForReadyRead(int(deadline.remainingTime()))) {
        received += socket.readAll();
        QDataStream reply(received);
        reply.setVersion(QDataStream::Qt_5_6);
        if (read(reply) && reply.status() == QDataStream::Ok)
            return Exchange::Replied;
    }
    return Exchange::NoReply;
}
