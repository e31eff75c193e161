#pragma once

#include "DovGrpc.pb.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

class QHostAddress;

/// Brings events to one client, in their order. It has a thread, so a client that doesn't listen holds up
/// nobody else.
class EventLine
{
public:
    using Events = dovGrpc::MsgStreamReply;
    /// False when the client is out of reach.
    using Deliver = std::function<bool(const Events &)>;

    explicit EventLine(Deliver deliver);
    /// To the callback server of a client without a message stream.
    static std::unique_ptr<EventLine> CallingBack(const QHostAddress &address, quint32 port);
    /// Delivers what is left, unless the client is out of reach.
    ~EventLine();

    void Add(const Events &events);

private:
    void Work(const Deliver &deliver);

    std::mutex mutex;
    std::condition_variable changed;
    std::deque<Events> waiting;
    bool ending = false;
    std::thread worker;
};
