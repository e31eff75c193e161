#include "zpserver/service/sockets.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <unistd.h>

namespace
{
void SwitchOn(int descriptor, int level, int option)
{
    const int on = 1;
    setsockopt(descriptor, level, option, &on, sizeof on);
}

sockaddr_in EndOf(int descriptor, decltype(getsockname) ask)
{
    sockaddr_in end{};
    socklen_t length = sizeof end;
    ask(descriptor, reinterpret_cast<sockaddr *>(&end), &length);
    return end;
}
} // namespace

bool IsLoopback(const QHostAddress &address)
{
    return address.protocol() == QHostAddress::IPv4Protocol && address.isLoopback();
}

std::shared_ptr<Socket> Socket::Listen(const QHostAddress &address, quint16 port)
{
    auto listener = std::make_shared<Socket>(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    SwitchOn(listener->descriptor, SOL_SOCKET, SO_REUSEADDR); // the connections of a former server linger
    sockaddr_in end{};
    end.sin_family = AF_INET;
    end.sin_port = htons(port);
    end.sin_addr.s_addr = htonl(address.toIPv4Address());
    if (bind(listener->descriptor, reinterpret_cast<sockaddr *>(&end), sizeof end) != 0 ||
        listen(listener->descriptor, SOMAXCONN) != 0)
        return nullptr;
    return listener;
}

Socket::~Socket() { close(descriptor); }

quint16 Socket::Port() const { return ntohs(EndOf(descriptor, getsockname).sin_port); }

QHostAddress Socket::PeerAddress() const
{
    return QHostAddress(ntohl(EndOf(descriptor, getpeername).sin_addr.s_addr));
}

std::shared_ptr<Socket> Socket::Accept() const
{
    const int accepted = accept4(descriptor, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (accepted < 0)
        return nullptr;
    SwitchOn(accepted, IPPROTO_TCP, TCP_NODELAY);
    return std::make_shared<Socket>(accepted);
}

void Socket::HangUp() const { shutdown(descriptor, SHUT_RDWR); }

std::optional<Nic> Nic::Open(const QHostAddress &address)
{
    Nic nic;
    nic.address = address;
    // One after the other: of two servers that start together, one gets all three.
    if ((nic.control = Socket::Listen(address, 5000)) && (nic.director = Socket::Listen(address, 4999)) &&
        (nic.discovery = Socket::Listen(address, 61234)))
        return nic;
    return {};
}
