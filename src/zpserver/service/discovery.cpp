#include "zpserver/service/discovery.h"

#include "zpserver/options.h"
#include "zpserver/service/sockets.h"

#include <QDataStream>

namespace
{
QByteArray Head(const char *tag)
{
    constexpr qint32 targeted = 2;
    QByteArray head;
    QDataStream out(&head, QIODevice::WriteOnly);
    out << QUuid(tag) << QString("1.0") << targeted;
    return head;
}
} // namespace

QByteArray DiscoveryReply(const QByteArray &request, const Options &options, const Nic &nic)
{
    if (!request.startsWith(Head("5426409a-2660-11eb-adc1-0242ac120002")))
        return {};
    QByteArray reply = Head("6eee098a-2660-11eb-adc1-0242ac120002");
    QDataStream out(&reply, QIODevice::Append);
    out.setVersion(QDataStream::Qt_5_6);
    const bool hasSpare = !options.spareNic.isNull();
    out << options.name << options.serial << QString::number(1 + hasSpare);
    out << QString(options.appliance ? "eth0" : "localhost") << nic.address << nic.subnet << nic.gateway
        << QString(options.appliance ? "changeable" : "fixed");
    if (hasSpare)
        out << QString("eth1") << options.spareNic << nic.subnet << nic.gateway << QString("fixed");
    return reply;
}
