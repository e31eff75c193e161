#include "applianceclient/discovery/discovery_probes.h"

#include "applianceclient/discovery/socket_exchange.h"
#include "applianceclient/discovery/vs_cfg_vantel.h"

#include <QNetworkInterface>
#include <QUuid>

static const QUuid requestTag("5426409a-2660-11eb-adc1-0242ac120002");
static const QUuid replyTag("6eee098a-2660-11eb-adc1-0242ac120002");
static const QString protocolVersion = "1.0";
constexpr qint32 targetedKind = 2;

static DiscoveryAnswer AnswerOf(const VsCfgVantel &identity, const QList<QHostAddress> &reachedAt)
{
    return {identity.getName(), identity.getSerialNr(), identity.getNics(), reachedAt};
}

QByteArray VtTcpDiscovery::MakeTargettedRequest(const QHostAddress &address)
{
    return MakeMessage(requestTag, protocolVersion, targetedKind, address);
}

std::optional<DiscoveryAnswer> VtTcpDiscovery::Run(const QHostAddress &address, std::stop_token cancel)
{
    bool mapped = false;
    const quint32 ipv4 = address.toIPv4Address(&mapped);
    const QHostAddress peer = mapped ? QHostAddress(ipv4) : address;

    DiscoveryAnswer answer;
    const auto read = [&](QDataStream &reply) {
        QUuid tag;
        QString version;
        qint32 kind = 0;
        reply >> tag;
        if (tag != replyTag)
            return false;
        VsCfgVantel identity;
        reply >> version >> kind;
        if (version == protocolVersion && kind == targetedKind)
            reply >> identity;
        answer = AnswerOf(identity, {peer});
        return true;
    };
    for (const int connectMs : {250, 750})
        if (!cancel.stop_requested() && RequestReply(address, port, MakeTargettedRequest(address), connectMs,
                                                     1000, read) == Exchange::Replied)
            return answer;
    return {};
}

std::optional<DiscoveryAnswer> VtLocalDiscovery::Run(std::stop_token cancel)
{
    VsCfgVantel identity;
    identity.InitForVantel(VsIpChangerIntf(), cancel); // on most machines there is none
    QList<QHostAddress> up;
    for (const VsCfgNic &nic : identity.getNics())
        if (NicOnline(nic))
            up.append(nic.getAddress());
    return up.isEmpty() ? std::nullopt : std::optional(AnswerOf(identity, up));
}

bool VtLocalDiscovery::NicOnline(const VsCfgNic &nic)
{
    return std::ranges::any_of(QNetworkInterface::allInterfaces(), [&](const QNetworkInterface &own) {
        return own.name() == nic.getName() && own.flags().testFlag(QNetworkInterface::IsUp);
    });
}
