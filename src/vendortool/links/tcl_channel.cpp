#include "vendortool/links/tcl_channel.h"

#include <QTcpSocket>

static constexpr int longestLine = 64;

/// Takes as long for a near miss as for a wild guess.
static bool SameKey(const QByteArray &given, const QByteArray &expected)
{
    int difference = given.size() != expected.size();
    for (qsizetype i = 0; i < std::min(given.size(), expected.size()); ++i)
        difference |= given[i] ^ expected[i];
    return difference == 0;
}

TclChannel::TclChannel(QTcpSocket *socket, const QByteArray &expectedKey, QObject *parent)
    : QObject(parent), socket(socket), expectedKey(expectedKey)
{
    socket->setParent(this);
    connect(socket, &QTcpSocket::readyRead, this, &TclChannel::Read);
    connect(socket, &QTcpSocket::errorOccurred, this, [this] { End(this->socket->errorString()); });
}

void TclChannel::SendKey(const QByteArray &key)
{
    socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
    socket->write(key + '\n');
    socket->flush();
}

quint64 TclChannel::Send(const QString &command)
{
    const QByteArray bytes = command.toUtf8();
    const quint64 number = ++lastSent;
    socket->write(QByteArray::number(number) + ' ' + QByteArray::number(bytes.size()) + '\n' + bytes);
    socket->flush(); // the sender may not come back to its events for a while
    return number;
}

void TclChannel::Close()
{
    ended = true;
    socket->flush();
    socket->abort();
}

void TclChannel::End(const QString &reason)
{
    if (ended)
        return;
    Close();
    emit Ended(reason);
}

/// The socket's buffer collects a message, so that nothing is looked at twice.
void TclChannel::Read()
{
    while (!ended) {
        if (incomingSize < 0) {
            if (!ReadLine())
                return;
            continue;
        }
        if (socket->bytesAvailable() < incomingSize)
            return;
        emit Answered(incomingNumber, QString::fromUtf8(socket->read(std::exchange(incomingSize, -1))));
    }
}

bool TclChannel::ReadLine()
{
    const qsizetype end = socket->peek(longestLine).indexOf('\n');
    if (end < 0 && socket->bytesAvailable() < longestLine)
        return false;
    const QByteArray line = socket->read(end + 1).trimmed();
    if (!trusted) {
        trusted = SameKey(line, expectedKey);
        if (trusted)
            emit Trusted();
        else
            End("The other side doesn't know the key");
        return trusted;
    }
    const QList<QByteArray> words = line.split(' ');
    bool counted = false;
    incomingNumber = words.first().toULongLong();
    incomingSize = words.last().toLongLong(&counted);
    if (words.size() != 2 || !counted || incomingSize < 0)
        End("The other side sent something that is no message");
    return !ended;
}
