#include "vendortool/links/link_keys.h"

#include <QDir>
#include <QRandomGenerator>
#include <sys/stat.h>
#include <unistd.h>

static QByteArray RandomKey()
{
    quint32 words[4];
    QRandomGenerator::system()->fillRange(words);
    return QByteArray(reinterpret_cast<const char *>(words), sizeof words).toHex();
}

LinkKeys LinkKeys::Random() { return {RandomKey(), RandomKey()}; }

/// With the machine's name, since machines may share a home folder.
QString LinkKeys::ServerFile(qint32 port)
{
    return QString("%1/.zembrel/links/%2-%3")
        .arg(QDir::homePath(), QSysInfo::machineHostName(), QString::number(port));
}

std::optional<LinkKeys> LinkKeys::OfServer(qint32 port, QString *problem)
{
    QFile file(ServerFile(port));
    const auto refuse = [&](const char *reason) {
        if (problem)
            *problem = QString("The key file %1 %2").arg(file.fileName(), reason);
        return std::nullopt;
    };
    struct stat status;
    if (!file.open(QIODevice::ReadOnly) || fstat(file.handle(), &status) != 0)
        return refuse("is missing: no Vivado of this account serves that port");
    if (status.st_uid != geteuid() || (status.st_mode & (S_IRWXG | S_IRWXO)))
        return refuse("is open to other accounts");
    const QList<QByteArray> keys = file.read(256).simplified().split(' ');
    if (keys.size() != 2)
        return refuse("doesn't hold two keys");
    return LinkKeys{keys[0], keys[1]};
}
