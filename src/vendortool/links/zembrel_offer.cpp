// ZembrelOffer PORT: offers a vendor tool's Tcl server to the running programs, and prints "yes" when one of
// them takes it. The tool's own Tcl can't send datagrams.
#include "vendortool/links/link_datagram.h"

#include <cstdio>
#include <QCoreApplication>
#include <QDeadlineTimer>

static bool Taken(quint16 port)
{
    QUdpSocket answers;
    if (!LinkDatagram::Listen(answers, LinkDatagram::toolsPort))
        return false;
    LinkDatagram{LinkDatagram::offer, port}.SendTo(LinkDatagram::programsPort);
    const QDeadlineTimer deadline(std::chrono::seconds(4));
    while (!deadline.hasExpired() && answers.waitForReadyRead(int(deadline.remainingTime()))) {
        if (LinkDatagram::Receive(answers) == LinkDatagram{LinkDatagram::yes, port})
            return true;
    }
    return false;
}

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    const quint16 port = argc == 2 ? QByteArray(argv[1]).toUShort() : 0;
    if (port == 0) {
        fputs("usage: ZembrelOffer PORT\n", stderr);
        return 2;
    }
    puts(Taken(port) ? "yes" : "no");
    return 0;
}
