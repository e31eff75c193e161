#include "appliance/probeserver/local_server.h"

#include "applianceclient/links/port_owner.h"
#include "applianceclient/records/vt_cfg.h"
#include "foundation/files/lab_file.h"
#include "foundation/files/replace_file.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/system/probe_server.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDir>
#include <QDomDocument>
#include <QLockFile>
#include <QRandomGenerator>
#include <QSaveFile>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

static const QString bundledProgram = QString("../Helpers/") + ProbeServer::programName;

void LocalServer::ChooseAddress(const QString &tables)
{
    // A lab's server has the real probe, of which there is but one, and knows no other address.
    const bool isLabs =
        LabFile(bundledProgram) != QCoreApplication::applicationDirPath() + '/' + bundledProgram;
    if (isLabs || !qEnvironmentVariableIsEmpty(ProbeServer::addressVariable))
        return;
    const uint account = geteuid();
    const QString usual = ProbeServer::Address();
    const QString own =
        QString("127.%1.%2.%3").arg(1 + (account >> 16) % 63).arg(account >> 8 & 0xff).arg(account & 0xff);
    const std::optional<uint> atUsual = ListeningAccount(QHostAddress(usual), 5000, tables);
    const std::optional<uint> atOwn = ListeningAccount(QHostAddress(own), 5000, tables);
    const bool isUsualTaken = atUsual && atUsual != account;
    const bool hasOwnServer = atOwn == account; // which another program of this account has started
    if (!hasOwnServer && (atOwn || !isUsualTaken))
        return;
    qputenv(ProbeServer::addressVariable, own.toLatin1());
    emit UserFeedback::GetInstance()->ShowLogMessage(
        QObject::tr("Another account had its probe server at %1 first, so yours is at %2.").arg(usual, own));
}

VtCfgLink *LocalServer::Link(const VtCfg &cfg)
{
    const QHostAddress address(ProbeServer::Address());
    const VtCfgVantel *const vantel = cfg.GetVantel(address);
    return vantel ? vantel->GetLink(address) : nullptr;
}

static VtCfgNic *AddRecord(VtCfg &cfg, const QHostAddress &address)
{
    auto vantel = std::make_unique<VtCfgVantel>();
    VtCfgNic *const nic = vantel->AddNic(std::make_unique<VtCfgNic>(vantel.get()), false);
    nic->setName("localhost");
    nic->setAddress(address);
    nic->setSubnet(QHostAddress("255.0.0.0"));
    nic->setGateway(QHostAddress("0.0.0.0"));
    nic->setFixedAddress(true);
    cfg.AddVantel(std::move(vantel));
    return nic;
}

void LocalServer::MakeDefaultVantelClientCfg(VtCfg &cfg)
{
    if (Link(cfg))
        return;
    const QHostAddress address(ProbeServer::Address());
    const VtCfgVantel *const known = cfg.GetVantel(address);
    VtCfgNic *const nic = known ? known->GetNic(address) : AddRecord(cfg, address);
    VtCfgLink *const link = nic->AddLink(std::make_unique<VtCfgLink>(nic), false);
    link->setAutoConnect(true);
    link->setUserName(userName);
    cfg.WriteCfg();
}

static QByteArray RandomPassword()
{
    quint32 words[8];
    QRandomGenerator::system()->fillRange(words);
    const QByteArrayView bytes(reinterpret_cast<const char *>(words), sizeof words);
    return QCryptographicHash::hash(bytes, QCryptographicHash::Sha512).toHex();
}

/// A file that isn't XML is kept beside the new one.
static QDomDocument ReadAccounts(const QString &path)
{
    QDomDocument accounts;
    QFile file(path);
    if (file.open(QIODevice::ReadOnly) && accounts.setContent(&file))
        return accounts;
    SetFileAside(path);
    accounts.clear();
    accounts.appendChild(accounts.createElement("UserAccounts"));
    return accounts;
}

QByteArray LocalServer::Password()
{
    const QString path = ProbeServer::AccountsFile();
    QDir().mkpath(QFileInfo(path).path());
    QLockFile lock(path + ".lock"); // two programs may start at once
    lock.tryLock(2000);

    QDomDocument accounts = ReadAccounts(path);
    QDomElement root = accounts.documentElement();
    for (QDomElement account = root.firstChildElement("UserAccount"); !account.isNull();
         account = account.nextSiblingElement("UserAccount")) {
        if (account.attribute("userName") == userName)
            return account.attribute("password").toUtf8();
    }

    const QByteArray password = RandomPassword();
    QDomElement account = accounts.createElement("UserAccount");
    account.setAttribute("userName", userName);
    account.setAttribute("password", QString(password));
    root.appendChild(account);
    const QByteArray text = accounts.toByteArray();
    QSaveFile file(path);
    const bool written = file.open(QIODevice::WriteOnly | QIODevice::Unbuffered) &&
                         file.setPermissions(QFile::ReadOwner | QFile::WriteOwner) &&
                         file.write(text) == text.size() && file.commit();
    return written ? password : QByteArray();
}

QString LocalServer::Program() { return QDir::cleanPath(LabFile(bundledProgram)); }

/// Not by QProcess::startDetached: that forks, and Tcl's fork handler may then wait for ever for a lock that
/// another thread held.
bool LocalServer::Start()
{
    const QFileInfo program(Program());
    if (!program.isExecutable())
        return false;

    // The shell ends at once, so the server is nobody's child. An inherited pipe would keep whoever started
    // this program waiting.
    const QByteArray script = QByteArray(R"(cd "$1" || exit; )") + ProbeServer::ownerVariable +
                              R"(=$3 "$2" </dev/null >/dev/null 2>&1 &)";
    const QByteArray folder = QFile::encodeName(program.absolutePath());
    const QByteArray path = QFile::encodeName(program.filePath());
    const QByteArray owner = QByteArray::number(QCoreApplication::applicationPid());
    const char *const words[] = {
        "sh",   "-c", script.constData(), "sh", folder.constData(), path.constData(), owner.constData(),
        nullptr};

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID); // it outlives this program's terminal
    pid_t shell = 0;
    const int error =
        posix_spawn(&shell, "/bin/sh", nullptr, &attributes, const_cast<char *const *>(words), environ);
    posix_spawnattr_destroy(&attributes);
    while (error == 0 && waitpid(shell, nullptr, 0) < 0 && errno == EINTR) {
    }
    return error == 0;
}
