#include "applianceclient/links/port_owner.h"

#include "capturetypes/zem_err_codes.h"

#include <QFile>
#include <QtEndian>
#include <unistd.h>

/// The table has each four bytes of an address as one number of this machine.
static QHostAddress FromTable(const QByteArray &digits)
{
    QByteArray bytes;
    for (qsizetype i = 0; i < digits.size(); i += 8) {
        const quint32 word = digits.mid(i, 8).toUInt(nullptr, 16);
        bytes.append(reinterpret_cast<const char *>(&word), sizeof word);
    }
    return bytes.size() == sizeof(Q_IPV6ADDR)
               ? QHostAddress(reinterpret_cast<const quint8 *>(bytes.constData()))
               : QHostAddress(qFromBigEndian<quint32>(bytes.constData()));
}

std::optional<uint> ListeningAccount(const QHostAddress &address, quint16 port, const QString &tables)
{
    std::optional<uint> ofAllAddresses;
    for (const char *table : {"/tcp", "/tcp6"}) {
        QFile file(tables + table);
        if (!file.open(QIODevice::ReadOnly))
            continue;
        for (const QByteArray &line : file.readAll().split('\n')) {
            enum Field { Place = 1, State = 3, Account = 7 };
            const QList<QByteArray> fields = line.simplified().split(' ');
            const QList<QByteArray> place = fields.value(Place).split(':');
            if (fields.value(State) != "0A" || place.value(1).toUInt(nullptr, 16) != port)
                continue;
            const QHostAddress listener = FromTable(place[0]);
            const uint account = fields.value(Account).toUInt();
            if (listener.isEqual(address, QHostAddress::ConvertV4MappedToIPv4))
                return account;
            if (!ofAllAddresses && (listener == QHostAddress::AnyIPv4 || listener == QHostAddress::AnyIPv6))
                ofAllAddresses = account;
        }
    }
    return ofAllAddresses;
}

ZemRes RefuseForeignServer(const QHostAddress &address, quint16 port)
{
    const uint account = ListeningAccount(address, port).value_or(0);
    if (account == 0 || account == geteuid())
        return {};
    return ZemErrCodes::Failure(
        ZemErrCodes::Network,
        QObject::tr("There was no login: the program that listens at %1, port %2, belongs to another account "
                    "of this computer.")
            .arg(address.toString())
            .arg(port));
}
