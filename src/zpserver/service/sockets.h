#pragma once

#include <memory>
#include <optional>
#include <QHostAddress>

/// Of 127.0.0.0/8.
bool IsLoopback(const QHostAddress &address);

/// A TCP socket that doesn't block. The server accepts connections itself and hands them to gRPC, since it
/// must know when one ends and on which port it came.
class Socket
{
public:
    /// Null when the port is taken. Port 0 is one of the system's choice.
    static std::shared_ptr<Socket> Listen(const QHostAddress &address, quint16 port);
    explicit Socket(int descriptor) : descriptor(descriptor) {}
    ~Socket();
    Q_DISABLE_COPY_MOVE(Socket)

    int getDescriptor() const { return descriptor; }
    quint16 Port() const;
    QHostAddress PeerAddress() const;
    /// Null when nobody waits.
    std::shared_ptr<Socket> Accept() const;
    /// Ends the listening or the connection at once, whoever else holds the socket.
    void HangUp() const;

private:
    const int descriptor;
};

/// The address of the server, with the ports that are always open there.
struct Nic {
    /// Nothing when a port is taken.
    static std::optional<Nic> Open(const QHostAddress &address);

    QHostAddress address;
    std::shared_ptr<Socket> control;
    std::shared_ptr<Socket> director;
    std::shared_ptr<Socket> discovery;
    QHostAddress subnet{"255.0.0.0"};
    QHostAddress gateway{"0.0.0.0"};
};
