#pragma once

#include <functional>
#include <memory>
#include <QHostAddress>
#include <QStringList>

/// An appliance that says whatever a test wants, also what no sound one would, and so ZpServer never does. It
/// serves the management and the director port of a loopback address of its own. Messages are written in the
/// text form of Protocol Buffers.
///
/// A call without a script succeeds with an otherwise empty reply; only the message stream is unimplemented.
class ScriptedAppliance
{
public:
    /// What becomes of the call after the replies.
    enum Then { End, Break, ReadOn, Hang };
    struct Answer {
        QStringList replies;
        Then then = End;
    };
    /// Called for each request of a call, in a thread of the server.
    using Script = std::function<Answer(const QString &request)>;

    ScriptedAppliance();
    ~ScriptedAppliance();

    QHostAddress getAddress() const;

    void On(const QString &call, const Script &script);
    void On(const QString &call, const QStringList &replies, Then then = End);
    /// So far. A value of more than 256 bytes stands as its length, as in `data: "<32768>"`.
    QStringList Requests(const QString &call) const;

    /// The value of a bytes field that holds this content compressed.
    static QString Packed(const QByteArray &content);

    struct Server;

private:
    const std::unique_ptr<Server> server;
};
