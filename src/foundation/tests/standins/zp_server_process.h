#pragma once

#include "foundation/system/probe_server.h"
#include "foundation/tests/standins/test_files.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QDir>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QXmlStreamWriter>

/// Runs the built ZpServer for a test: in a temporary folder, on a loopback address of its own. Link
/// zpserver_standin; docs/simulated-probe.md lists the options.
///
///     ZpServerProcess server({{"ann", "secret", true}}, {"--appliance"});
///     QVERIFY(server.IsReady());
///     QVERIFY(server.Tell("--refuse SessionUse:1"));
class ZpServerProcess
{
public:
    struct Account {
        QString name;
        QString password; // as typed
        bool administrator = false;
    };

    /// Returns when the server listens. With ProbeServer::Folder() as its folder it is the local probe server
    /// of a program whose ZP_SERVER_ADDRESS is getAddress().
    explicit ZpServerProcess(const QList<Account> &accounts, const QStringList &options = {},
                             const QString &ownFolder = {})
        : options(options), folder(ownFolder.isEmpty() ? ProbeServer::Folder(scratch.path()) : ownFolder)
    {
        WriteAccounts(accounts);
        for (int attempt = 0; attempt < 5 && !ready; ++attempt) {
            address = RandomAddress();
            Start();
        }
    }
    ~ZpServerProcess() { Stop(); }
    Q_DISABLE_COPY_MOVE(ZpServerProcess)

    static QString Program() { return InBuild("src/zpserver/ZpServer"); }
    static QString RandomAddress()
    {
        const auto draw = [] { return QRandomGenerator::system()->bounded(2, 255); };
        return QString("127.%1.%2.%3").arg(draw()).arg(draw()).arg(draw());
    }
    /// A password as it travels and is stored.
    static QByteArray Digest(const QString &password)
    {
        return QCryptographicHash::hash(password.toUtf8(), QCryptographicHash::Sha512).toHex();
    }

    bool IsReady() const { return ready; }
    QString getAddress() const { return address; }
    QString getFolder() const { return folder; }
    QString getHomeFolder() const { return ProbeServer::HomeFolder(folder); }
    QProcess &getProcess() { return process; }

    /// Gives the running server options, such as "--hang CaptureState". They hold when this returns true.
    bool Tell(const QString &line)
    {
        const qsizetype before = CountOf("ok");
        process.write(line.toUtf8() + '\n');
        process.waitForBytesWritten();
        return WaitForMore("ok", before);
    }

    /// All lines that the server has printed. With --trace one a call: its name, a blank and the request in
    /// the text form of Protocol Buffers, as in `SessionRemove uuid: 2`.
    QStringList Output() const
    {
        QFile file(OutputFile());
        return file.open(QIODevice::ReadOnly) ? QString(file.readAll()).split('\n') : QStringList();
    }
    /// The traced requests of one call, without its name.
    QStringList Requests(const QString &call) const
    {
        QStringList requests;
        for (const QString &line : Output())
            if (line.startsWith(call + ' '))
                requests.append(line.sliced(call.size() + 1));
        return requests;
    }

    /// After Stop or Kill: again, on the same address and folder.
    bool Start()
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        // So a test that crashes leaves no server behind.
        environment.insert(ProbeServer::ownerVariable, QString::number(QCoreApplication::applicationPid()));
        process.setProcessEnvironment(environment);
        process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        process.setStandardOutputFile(OutputFile()); // a pipe would fill while the test waits for a call
        process.start(Program(), QStringList{"--address", address, "--folder", folder} + options);
        ready = process.waitForStarted() && WaitForMore("ready", 0);
        if (!ready)
            Kill();
        return ready;
    }
    /// True when the server ended in good order.
    bool Stop()
    {
        process.terminate();
        if (!process.waitForFinished(10'000))
            Kill();
        ready = false;
        return process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0;
    }
    /// As an appliance that loses its power.
    void Kill()
    {
        process.kill();
        process.waitForFinished();
        ready = false;
    }

private:
    QString OutputFile() const { return scratch.filePath("output.txt"); }
    qsizetype CountOf(const QString &line) const { return Output().count(line); }

    bool WaitForMore(const QString &line, qsizetype than)
    {
        const QDeadlineTimer limit(30'000);
        while (CountOf(line) <= than) {
            if (limit.hasExpired() || process.state() == QProcess::NotRunning)
                return false;
            process.waitForFinished(2);
        }
        return true;
    }

    void WriteAccounts(const QList<Account> &accounts) const
    {
        QFile file(ProbeServer::AccountsFile(folder));
        QDir().mkpath(QFileInfo(file).path());
        file.open(QIODevice::WriteOnly, QFile::ReadOwner | QFile::WriteOwner);
        QXmlStreamWriter xml(&file);
        xml.writeStartElement("UserAccounts");
        for (const Account &account : accounts) {
            xml.writeEmptyElement("UserAccount");
            xml.writeAttribute("userName", account.name);
            xml.writeAttribute("password", Digest(account.password));
            xml.writeAttribute("role", account.administrator ? "1" : "0");
        }
        xml.writeEndDocument();
    }

    const QTemporaryDir scratch;
    const QStringList options;
    const QString folder;
    QString address;
    QProcess process;
    bool ready = false;
};
