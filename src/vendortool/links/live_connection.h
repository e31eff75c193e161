#pragma once

#include "foundation/hand_over.h"
#include "foundation/logging/log_message_type.h"

#include <atomic>
#include <deque>
#include <optional>
#include <QDeadlineTimer>
#include <QObject>

class QTimer;
class TclChannel;

/// A command on its way to the tool.
struct LiveCommand {
    QString text;
    bool awaited = true;
    std::atomic<bool> givenUp = false; // the caller waits no more: it isn't sent if it hasn't been yet
    HandOver ended;
    std::optional<QString> reply; // once it has ended; none when the link broke
};

/// What VivadoIntf does in its own thread: it keeps the connection to the tool's server, takes it up again,
/// and sends the commands one by one. Nothing here ever waits.
class LiveConnection : public QObject
{
    Q_OBJECT

public:
    enum State { Down, Linking, Up };

    LiveConnection();

    // For any thread.
    State CurrentState() const { return state; }
    qint32 Port() const { return port; }

    /// Gives up whatever link there was.
    void Open(qint32 serverPort);
    /// Marks it done as soon as the state isn't Linking.
    void TellWhenSettled(const HandOver &settled);
    void Send(const std::shared_ptr<LiveCommand> &command);
    void GiveUpLinking();
    void Close();

signals:
    void StateChanged(bool connected, const QString &message, bool retrying);
    void CommandEnded();

private:
    void Try();
    void Linked();
    void Lost(const QString &reason);
    void Answered(quint64 number, const QString &reply);
    void SendNext();
    void HangUp();
    void Enter(State next, const QString &message, std::optional<LogMessage::Type> logType = {});

    std::atomic<State> state = Down;
    std::atomic<qint32> port = -1;
    TclChannel *channel = nullptr;
    QTimer *nextTry;
    std::optional<QDeadlineTimer> lastTry; // set once a link has broken
    QList<HandOver> waitingForLink;

    std::deque<std::shared_ptr<LiveCommand>> queue;
    std::shared_ptr<LiveCommand> running;
    quint64 runningNumber = 0;
};
