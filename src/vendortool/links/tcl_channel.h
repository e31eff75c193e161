#pragma once

#include <memory>
#include <QObject>

class QTcpSocket;

/// The program's end of a TCP connection to the vendor tool; resources/tcl/zembrel_messages.tcl is the other.
///
/// Each side begins with a line that holds a key. All that follows are messages: a line with a running number
/// and a byte count, then that many bytes of UTF-8.
class TclChannel : public QObject
{
    Q_OBJECT

public:
    /// Takes over the socket, which may still be connecting.
    TclChannel(QTcpSocket *socket, const QByteArray &expectedKey, QObject *parent = nullptr);

    void SendKey(const QByteArray &key);
    /// Returns the number under which the answer will come.
    quint64 Send(const QString &command);
    /// Sends what the system takes at once and hangs up. No signal follows.
    void Close();

    /// Without it the tool cuts a list off after 500 objects.
    static constexpr char wholeLists[] = "set_param tcl.collectionResultDisplayLimit 0";

signals:
    /// The other side has sent the right key.
    void Trusted();
    void Answered(quint64 number, const QString &reply);
    /// The connection failed, ended, or brought something that doesn't belong there.
    void Ended(const QString &reason);

private:
    void Read();
    bool ReadLine();
    void End(const QString &reason);

    QTcpSocket *socket;
    QByteArray expectedKey;
    bool trusted = false;
    bool ended = false;
    quint64 lastSent = 0;
    quint64 incomingNumber = 0;
    qint64 incomingSize = -1; // while a line is due
};
