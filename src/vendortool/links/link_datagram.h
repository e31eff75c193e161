#pragma once

#include <QNetworkDatagram>
#include <QUdpSocket>

/// What running programs and the vendor tools' helpers tell each other: "zembrel", a word and a number.
///
/// It goes to the broadcast address of the loopback, so that all of them on this machine hear it, and nobody
/// else. Anybody may have sent it: it never holds a secret, and nothing is trusted on its word.
struct LinkDatagram {
    static constexpr quint16 programsPort = 45456;
    static constexpr quint16 toolsPort = 45457;

    // With the port of a tool's server.
    static constexpr char offer[] = "offer";
    static constexpr char yes[] = "yes";
    static constexpr char no[] = "no";
    // With the process id of a program.
    static constexpr char started[] = "started";
    static constexpr char closed[] = "closed";

    QByteArray word;
    qint64 number = 0;

    static bool Listen(QUdpSocket &socket, quint16 port)
    {
        return socket.bind(Everybody(), port, QUdpSocket::ShareAddress | QUdpSocket::ReuseAddressHint);
    }

    /// Has no word when it is none of ours.
    static LinkDatagram Receive(QUdpSocket &socket)
    {
        const QList<QByteArray> parts = socket.receiveDatagram(64).data().split(' ');
        if (parts.size() != 3 || parts[0] != "zembrel")
            return {};
        return {parts[1], parts[2].toLongLong()};
    }

    void SendTo(quint16 port) const
    {
        QUdpSocket socket;
        socket.bind(QHostAddress::LocalHost);
        socket.writeDatagram("zembrel " + word + ' ' + QByteArray::number(number), Everybody(), port);
    }

    bool operator==(const LinkDatagram &other) const = default;

private:
    static QHostAddress Everybody() { return QHostAddress("127.255.255.255"); }
};
