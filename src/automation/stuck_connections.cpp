#include "automation/stuck_connections.h"

#include <fcntl.h>
#include <linux/sockios.h>
#include <netinet/in.h>
#include <QDir>
#include <sys/ioctl.h>
#include <unistd.h>

static bool IsStuck(int descriptor, quint16 port)
{
    sockaddr_in6 address{}; // family and port lie where those of IPv4 do
    socklen_t size = sizeof address;
    int unsent = 0;
    return getsockname(descriptor, reinterpret_cast<sockaddr *>(&address), &size) == 0 &&
           (address.sin6_family == AF_INET6 || address.sin6_family == AF_INET) &&
           ntohs(address.sin6_port) == port && ioctl(descriptor, SIOCOUTQNSD, &unsent) == 0 && unsent > 0;
}

void HangUpStuckConnections(quint16 port)
{
    // gRPC doesn't tell its sockets.
    for (const QString &name : QDir("/proc/self/fd").entryList(QDir::Files | QDir::System)) {
        if (!IsStuck(name.toInt(), port))
            continue;
        // Asked once more of a copy, since the number may go to another socket at any moment.
        const int copy = fcntl(name.toInt(), F_DUPFD_CLOEXEC, 0);
        if (IsStuck(copy, port))
            shutdown(copy, SHUT_RDWR);
        close(copy);
    }
}
