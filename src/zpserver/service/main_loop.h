#pragma once

#include "zpserver/service/connection.h"

#include <list>

class RpcServer;
class Simulator;

/// What happens beside the calls: connections come and go, discovery asks, options arrive, times run out.
class MainLoop
{
public:
    /// Before the first thread starts.
    static void TakeOverSignals();

    /// Without an owner, 0, only a signal or a shut-down ends the server.
    MainLoop(Simulator &simulator, RpcServer &rpc, qint64 owner, bool readsInput);
    ~MainLoop();

    void Run();

private:
    /// A descriptor, and what to do when something happens to it.
    struct Watch {
        int descriptor;
        short events;
        std::function<void()> handle;
    };
    /// Somebody on the discovery port.
    struct Asker {
        std::shared_ptr<Socket> socket;
        QByteArray request = {};
        QDeadlineTimer limit{5000};
    };

    std::vector<Watch> Watches();
    void Accept(const Socket &listener, Port port, quint32 sessionId);
    void Forget(const std::shared_ptr<Connection> &connection);
    void Answer(Asker &asker);
    void ReadInput();
    bool IsUnused() const;

    Simulator &simulator;
    RpcServer &rpc;
    const qint64 owner;
    bool readsInput;
    const int terminations;
    const int wakeUps;
    QByteArray input;
    std::list<Asker> askers;
};
