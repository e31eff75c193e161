#include "vendortool/links/live_connection.h"

#include "foundation/logging/log_message_type.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/results/return_messages.h"
#include "vendortool/links/link_codes.h"
#include "vendortool/links/link_keys.h"
#include "vendortool/links/tcl_channel.h"

#include <QFile>
#include <QNetworkProxy>
#include <QTcpSocket>
#include <QTimer>

using namespace std::chrono_literals;

static constexpr char notLinked[] = "Not linked to Vivado.";

LiveConnection::LiveConnection() : nextTry(new QTimer(this))
{
    nextTry->setSingleShot(true);
    nextTry->setInterval(1s);
    connect(nextTry, &QTimer::timeout, this, &LiveConnection::Try);
}

void LiveConnection::Open(qint32 serverPort)
{
    HangUp();
    port = serverPort;
    lastTry.reset();
    Enter(Linking, "Linking to Vivado...");
    Try();
}

void LiveConnection::TellWhenSettled(const HandOver &settled)
{
    if (state == Linking)
        waitingForLink += settled;
    else
        settled.MarkDone();
}

void LiveConnection::Try()
{
    QString problem;
    const std::optional<LinkKeys> keys = LinkKeys::OfServer(port, &problem);
    if (!keys)
        return Lost(problem);
    auto *socket = new QTcpSocket(this);
    socket->setProxy(QNetworkProxy::NoProxy);
    // A tool that was killed has left its keys behind.
    connect(socket, &QTcpSocket::errorOccurred, this,
            [file = LinkKeys::ServerFile(port)](QAbstractSocket::SocketError error) {
                if (error == QAbstractSocket::ConnectionRefusedError)
                    QFile::remove(file);
            });
    channel = new TclChannel(socket, keys->ofTool, this);
    connect(socket, &QTcpSocket::connected, channel,
            [channel = channel, key = keys->ofProgram] { channel->SendKey(key); });
    connect(channel, &TclChannel::Trusted, this, &LiveConnection::Linked);
    connect(channel, &TclChannel::Answered, this, &LiveConnection::Answered);
    connect(channel, &TclChannel::Ended, this, &LiveConnection::Lost);
    socket->connectToHost(QHostAddress::LocalHost, quint16(port));
}

void LiveConnection::Linked()
{
    channel->Send(TclChannel::wholeLists);
    Enter(Up, "Linked to Vivado.", LogMessage::Info);
}

void LiveConnection::Lost(const QString &reason)
{
    if (state == Up) {
        lastTry = QDeadlineTimer(10s);
        Enter(Linking, "The link to Vivado broke. Trying to link again...", LogMessage::Warning);
    }
    HangUp();
    if (lastTry && !lastTry->hasExpired())
        return nextTry->start();
    const ReturnMessages &messages = *ReturnMessages::GetInstance();
    Enter(Down,
          messages.ShortMsg(LinkCode::notConnected) + ' ' + reason + '.' +
              messages.MsgId(LinkCode::notConnected),
          LogMessage::Error);
}

void LiveConnection::Send(const std::shared_ptr<LiveCommand> &command)
{
    if (state != Up)
        return command->ended.MarkDone();
    queue.push_back(command);
    SendNext();
}

void LiveConnection::SendNext()
{
    while (!running && !queue.empty()) {
        if (!queue.front()->givenUp) {
            running = queue.front();
            runningNumber = channel->Send(running->text);
        }
        queue.pop_front();
    }
}

void LiveConnection::Answered(quint64 number, const QString &reply)
{
    if (!running || number != runningNumber)
        return;
    running->reply = reply;
    std::exchange(running, {})->ended.MarkDone();
    emit CommandEnded();
    SendNext();
}

void LiveConnection::GiveUpLinking()
{
    if (state == Linking)
        Close();
}

void LiveConnection::Close()
{
    if (state == Down)
        return;
    if (state == Up) {
        for (const std::shared_ptr<LiveCommand> &command : queue) {
            if (!command->awaited) // its caller has been told that it is on its way
                channel->Send(command->text);
        }
        channel->Send("close_server");
    }
    Enter(Down, notLinked, LogMessage::Info);
    HangUp();
}

/// Ends the connection, and with it every command.
void LiveConnection::HangUp()
{
    nextTry->stop();
    if (channel) {
        channel->Close();
        std::exchange(channel, nullptr)->deleteLater();
    }
    if (running)
        queue.push_front(std::exchange(running, {}));
    for (const std::shared_ptr<LiveCommand> &command : std::exchange(queue, {}))
        command->ended.MarkDone();
    emit CommandEnded();
}

void LiveConnection::Enter(State next, const QString &message, std::optional<LogMessage::Type> logType)
{
    state = next;
    if (logType)
        emit UserFeedback::GetInstance()->ShowLogMessage(message, *logType);
    emit StateChanged(next == Up, message, next == Linking);
    if (next == Linking)
        return;
    for (const HandOver &settled : std::exchange(waitingForLink, {}))
        settled.MarkDone();
}
