#include "automation/calls/python_grpc_msg_server.h"

void PythonGrpcMsgServer::Run(const Requests &requests, const Replies &replies)
{
    const auto call = std::make_shared<Call>();
    call->replies = &replies;
    {
        const std::lock_guard lock(mutex);
        openCalls += call;
    }
    for (pythonGrpc::MsgStreamRequest request; requests.Read(request) && Answer(request, *call);) {
    }
    {
        const std::lock_guard lock(mutex);
        openCalls.removeOne(call);
    }
    const std::lock_guard writing(call->writing);
    call->replies = nullptr;
}

bool PythonGrpcMsgServer::Answer(const pythonGrpc::MsgStreamRequest &request, Call &call)
{
    const std::lock_guard writing(call.writing); // no push overtakes the answer to a start
    pythonGrpc::MsgStreamReply reply;
    if (request.ping() != 0) {
        reply.set_pong(request.ping());
    } else if (request.start() || request.stop()) {
        reply.set_started(request.start());
        reply.set_stopped(request.stop());
        const std::lock_guard lock(mutex);
        started = !request.stop();
    } else {
        return true;
    }
    call.replies->Write(reply);
    return request.ping() == 0 && !request.stop();
}

void PythonGrpcMsgServer::SendLinkState(quint32 slotNr, quint32 connectorNr, bool linkUp)
{
    const std::lock_guard lock(mutex);
    if (!started || openCalls.isEmpty())
        return;
    pythonGrpc::MsgStreamReply push;
    auto &state = *push.add_iplinkstate();
    state.set_slotnr(slotNr);
    state.set_connectornr(connectorNr);
    state.set_linkup(linkUp);
    pusher.start([call = openCalls.last(), push] {
        const std::lock_guard writing(call->writing);
        if (call->replies)
            call->replies->Write(push);
    });
}
