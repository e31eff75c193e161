#pragma once

#include <functional>
#include <QDataStream>

class QHostAddress;

// Discovery and the IP changer speak alike: one connection, one request, one reply, all as QDataStream
// writes.

enum class Exchange { NoConnection, NoReply, Replied };

/// Blocks its thread, and needs no event loop. TCP may split a reply anywhere, so read gets all bytes so far
/// whenever more have come. It returns whether this is the reply that it waits for; it is asked again while
/// it reads past the end.
Exchange RequestReply(const QHostAddress &address, quint16 port, const QByteArray &request, int connectMs,
                      int replyMs, const std::function<bool(QDataStream &reply)> &read);

QByteArray MakeMessage(const auto &...fields)
{
    QByteArray message;
    QDataStream stream(&message, QIODevice::WriteOnly);
    stream.setVersion(QDataStream::Qt_5_6);
    (stream << ... << fields);
    return message;
}
