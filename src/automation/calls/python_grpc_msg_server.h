#pragma once

#include "automation/calls/streams.h"

#include <memory>
#include <mutex>
#include <Python.pb.h>
#include <QThreadPool>

/// Serves MsgStream: pings, and the changes of the link state for the newest open call.
class PythonGrpcMsgServer
{
public:
    using Requests = RequestStream<pythonGrpc::MsgStreamRequest>;
    using Replies = ReplyStream<pythonGrpc::MsgStreamReply>;

    PythonGrpcMsgServer() { pusher.setMaxThreadCount(1); }

    /// One call, until a ping, a stop or the end of its requests.
    void Run(const Requests &requests, const Replies &replies);
    /// Doesn't wait for the client. A change that nobody follows isn't kept.
    void SendLinkState(quint32 slotNr, quint32 connectorNr, bool linkUp);

private:
    struct Call {
        std::mutex writing;
        const Replies *replies = nullptr; // null once it is over
    };

    /// Whether the call goes on.
    bool Answer(const pythonGrpc::MsgStreamRequest &request, Call &call);

    std::mutex mutex; // for the next two
    QList<std::shared_ptr<Call>> openCalls;
    bool started = false; // outlasts a call that ends without a stop
    QThreadPool pusher;   // one thread, to keep the order
};
