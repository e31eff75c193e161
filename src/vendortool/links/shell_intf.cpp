#include "vendortool/links/shell_intf.h"

#include "config/dbg_cfg_ini.h"
#include "foundation/files/replace_file.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/results/return_messages.h"
#include "vendortool/links/link_keys.h"
#include "vendortool/links/tcl_channel.h"

#include <csignal>
#include <QCoreApplication>
#include <QNetworkProxy>
#include <QProcess>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTemporaryFile>
#include <QTimer>
#include <unistd.h>

namespace
{

constexpr int startLimit = 30'000;
constexpr int connectLimit = 300'000;
constexpr int exitLimit = 6'000;
constexpr int lastWordsSize = 2'000;
constexpr int mostWaiting = 10;
constexpr char scriptName[] = "zembrel_shell.tcl";

QString TemporaryName() { return QDir::tempPath() + "/ZembrelRuvirClient"; }
bool HasEnded(const QProcess &process) { return process.state() == QProcess::NotRunning; }

void End(QProcess &process)
{
    if (HasEnded(process))
        return;
    killpg(pid_t(process.processId()), SIGKILL);
    process.waitForFinished();
}

/// Without a QEventLoop, which would return at once in a thread that has been asked to quit.
bool WaitUntil(const std::function<bool()> &done, int limit)
{
    QTimer timer;
    timer.setSingleShot(true);
    if (limit > 0)
        timer.start(limit);
    while (!done() && (limit <= 0 || timer.isActive()))
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents | QEventLoop::ExcludeUserInputEvents);
    return done();
}

QStringList LogOptions()
{
    const DbgCfgIni switches;
    if (!switches.IsOn(DbgCfgIni::KeepVivadoLog))
        return {"-nojournal", "-nolog"};
    const QDir folder(switches.Text(DbgCfgIni::VivadoLogPath));
    return {"-journal", folder.absoluteFilePath("vivado_journal.txt"), "-log",
            folder.absoluteFilePath("vivado_log.txt")};
}

QString VersionIn(const QString &output)
{
    static const QRegularExpression line(R"(^vivado\s+v(\d[A-Za-z0-9._]*))",
                                         QRegularExpression::CaseInsensitiveOption |
                                             QRegularExpression::MultilineOption);
    return line.match(output).captured(1);
}

} // namespace

struct ShellIntf::Session {
    QTemporaryDir folder{TemporaryName()};
    const LinkKeys keys = LinkKeys::Random();
    QTcpServer server; // owns the connections
    QProcess process;
    QStringDecoder decoder{QStringDecoder::Utf8};
    QString lastWords;

    TclChannel *shell = nullptr;
    bool hungUp = false;
    quint64 awaited = 0;
    std::optional<QString> reply;

    bool Gone() const { return hungUp || HasEnded(process); }
};

ShellIntf::ShellIntf(QObject *parent) : QObject(parent) {}

ShellIntf::~ShellIntf() { EndSession(); }

void ShellIntf::SetEdaToolPath(const QString &folder)
{
    if (std::exchange(toolFolder, folder) != folder)
        knownVersion.clear();
}

QString ShellIntf::ExecutableIn(const QString &folder)
{
    for (const char *place : {"vivado", "bin/vivado"}) {
        if (const QFileInfo program(QDir(folder), place); !folder.isEmpty() && program.isFile())
            return program.absoluteFilePath();
    }
    return {};
}

int ShellIntf::Fail(int code)
{
    emit Log(ReturnMessages::GetInstance()->LongMsg(code), LogMessage::Error, false);
    return code;
}

/// In a process group of its own: "vivado" is a script that starts the real tool.
int ShellIntf::Start(QProcess &process, const QStringList &arguments)
{
    const QString program = ExecutableIn(toolFolder);
    if (program.isEmpty())
        return LinkCode::noExecutable;
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.setChildProcessModifier([] { setsid(); });
    const std::lock_guard lock(killMutex);
    if (killed)
        return LinkCode::notStarted;
    process.start(program, arguments);
    if (!process.waitForStarted(startLimit))
        return LinkCode::notStarted;
    const qint64 group = process.processId();
    processGroups += group;
    connect(&process, &QProcess::finished, &process, [this, group] {
        const std::lock_guard lock(killMutex);
        killpg(pid_t(group), SIGKILL); // whatever it has left behind
        processGroups.removeOne(group);
    });
    return 0;
}

void ShellIntf::Kill()
{
    const std::lock_guard lock(killMutex);
    killed = true;
    for (const qint64 group : processGroups)
        killpg(pid_t(group), SIGKILL);
}

int ShellIntf::VivadoVersion(QString &version)
{
    int code = 0;
    if (knownVersion.isEmpty()) {
        const QTemporaryDir folder(TemporaryName());
        QProcess process;
        process.setWorkingDirectory(folder.path());
        code = Start(process, {"-version"});
        if (code == 0 && WaitUntil([&] { return HasEnded(process); }, connectLimit))
            knownVersion = VersionIn(QString::fromUtf8(process.readAll()));
        End(process);
    }
    if (QString reply; knownVersion.isEmpty() && session && SendCmd("version -short", &reply) == 0)
        knownVersion = VersionIn("vivado v" + reply);
    version = knownVersion;
    return version.isEmpty() ? Fail(code != 0 ? code : LinkCode::noVersion) : 0;
}

int ShellIntf::OpenShell()
{
    EndSession();
    session = std::make_unique<Session>();
    session->server.setProxy(QNetworkProxy::NoProxy);
    session->process.setWorkingDirectory(session->folder.path());
    // One at a time, so that each is heard before others can take its place.
    session->server.setMaxPendingConnections(1);
    connect(
        &session->server, &QTcpServer::newConnection, &session->server, [this] { Accept(); },
        Qt::QueuedConnection);
    connect(&session->process, &QProcess::readyRead, &session->process, [this] { TakeOutput(); });

    int code = session->server.listen(QHostAddress::LocalHost) ? WriteScript() : LinkCode::noServer;
    if (code == 0)
        code = Start(session->process, QStringList{"-mode", "tcl"} + LogOptions() +
                                           QStringList{"-source", session->folder.filePath(scriptName)});
    if (code == 0 &&
        (!WaitUntil([this] { return session->shell || session->Gone(); }, connectLimit) || !session->shell)) {
        code = LinkCode::shellNotConnected;
        LogLastWords();
    }
    if (code != 0)
        EndSession();
    return code;
}

int ShellIntf::WriteScript()
{
    QByteArray script;
    for (const char *name : {"zembrel_messages.tcl", scriptName}) {
        QFile part(QString(":/tcl/") + name);
        if (!part.open(QIODevice::ReadOnly))
            return LinkCode::scriptUnreadable;
        script += part.readAll();
    }
    const QByteArray link = QByteArray::number(session->server.serverPort()) + ' ' + session->keys.ofProgram +
                            ' ' + session->keys.ofTool;
    const bool written = session->folder.isValid() &&
                         ReplaceFile(session->folder.filePath(scriptName), script) &&
                         ReplaceFile(session->folder.filePath("link"), link);
    return written ? 0 : LinkCode::scriptUnwritable;
}

/// The first connection that sends the key is the shell. Anybody on this machine may connect: a handful may
/// wait, and the oldest makes room for the next.
void ShellIntf::Accept()
{
    while (QTcpSocket *socket = session->server.nextPendingConnection()) {
        const auto waiting = session->server.findChildren<TclChannel *>();
        if (waiting.size() >= mostWaiting)
            delete waiting.first();
        auto *channel = new TclChannel(socket, session->keys.ofTool, &session->server);
        connect(channel, &TclChannel::Ended, channel, [this, channel] {
            if (channel == session->shell)
                session->hungUp = true;
            else
                channel->deleteLater();
        });
        connect(channel, &TclChannel::Trusted, channel, [this, channel] {
            session->shell = channel;
            session->server.close();
            for (TclChannel *other : session->server.findChildren<TclChannel *>()) {
                if (other != channel)
                    other->Close();
            }
            connect(channel, &TclChannel::Answered, channel,
                    [this](quint64 number, const QString &reply) { TakeReply(number, reply); });
            channel->SendKey(session->keys.ofProgram);
            channel->Send(TclChannel::wholeLists);
        });
    }
}

void ShellIntf::TakeReply(quint64 number, const QString &reply)
{
    if (number == session->awaited)
        session->reply = reply;
    else if (reply.startsWith("ERROR:"))
        emit Log(reply, LogMessage::Warning, false);
}

void ShellIntf::TakeOutput()
{
    const QString text = session->decoder(session->process.readAll());
    if (text.isEmpty())
        return;
    session->lastWords = (session->lastWords + text).right(lastWordsSize);
    emit VivadoStdOut(text);
}

void ShellIntf::LogLastWords()
{
    constexpr int lineCount = 5;
    if (const QString words = session->lastWords.trimmed().section('\n', -lineCount); !words.isEmpty())
        emit Log(words, LogMessage::Error, false);
}

int ShellIntf::SendCmd(const QString &command, QString *reply, int timeout, bool acceptEmpty)
{
    if (reply)
        reply->clear();
    if (!session || !session->shell || session->Gone())
        return Fail(LinkCode::disconnected);
    if (commandLog) {
        commandLog->write(command.toUtf8() + '\n');
        commandLog->flush();
    }
    const quint64 number = session->shell->Send(command);
    if (!reply)
        return 0;

    session->awaited = number;
    WaitUntil([this] { return session->reply || session->Gone(); }, timeout);
    session->awaited = 0;
    // The output came through a pipe, and the reply may have overtaken its end.
    session->process.waitForReadyRead(0);
    const std::optional<QString> answer = std::exchange(session->reply, {});
    if (!answer && session->Gone())
        LogLastWords();
    if (!answer)
        return Fail(session->Gone() ? LinkCode::disconnected : LinkCode::timedOut);
    *reply = *answer;
    return answer->isEmpty() && !acceptEmpty ? LinkCode::unexpectedReply : 0;
}

int ShellIntf::LogCommands(bool on)
{
    commandLog = on ? std::make_unique<QTemporaryFile>(TemporaryName()) : nullptr;
    if (!on || commandLog->open())
        return 0;
    commandLog.reset();
    return Fail(LinkCode::noCommandLog);
}

void ShellIntf::CloseShell()
{
    if (!session)
        return;
    if (!session->Gone()) {
        SendCmd("exit");
        WaitUntil([this] { return HasEnded(session->process); }, exitLimit);
    }
    EndSession();
    commandLog.reset();
    emit Log(tr("Closed shell."), LogMessage::Info, false);
}

void ShellIntf::EndSession()
{
    if (!session)
        return;
    disconnect(&session->process, &QProcess::readyRead, nullptr, nullptr);
    End(session->process);
    if (session->shell)
        session->shell->Close();
    session.reset();
}
