#include "applianceclient/transport/vt_grpc_msg_handler.h"

#include "applianceclient/commands/vt_cmd_connection.h"
#include "applianceclient/transport/event_commands.h"
#include "applianceclient/transport/management_channel.h"

#include <condition_variable>
#include <QCoreApplication>
#include <thread>

namespace
{

constexpr unsigned pingValue = 66;

dovGrpc::MsgStreamRequest NewRequest()
{
    dovGrpc::MsgStreamRequest request;
    request.set_pid(unsigned(QCoreApplication::applicationPid()));
    return request;
}

} // namespace

struct VtGrpcMsgHandler::Stream {
    enum State { Opening, Running, Stopping, Closed };

    // Not among the channel's running calls: an appliance takes a stream that is cut off for a lost client.
    grpc::ClientContext context;
    std::unique_ptr<grpc::ClientReaderWriter<dovGrpc::MsgStreamRequest, dovGrpc::MsgStreamReply>> call;

    std::mutex mutex; // also keeps the request to stop and the closing apart
    std::condition_variable changed;
    State state = Opening;
    bool confirmed = false;

    std::jthread reader;
};

VtGrpcMsgHandler::VtGrpcMsgHandler(ManagementChannel &channel)
    : LoggingQObject(nullptr), channel(channel), stream(std::make_unique<Stream>())
{
}

VtGrpcMsgHandler::~VtGrpcMsgHandler()
{
    if (!stream->reader.joinable())
        return;
    {
        const std::lock_guard lock(stream->mutex);
        stream->state = std::max(stream->state, Stream::Stopping);
    }
    stream->context.TryCancel();
    stream->reader.join();
}

bool VtGrpcMsgHandler::Probe()
{
    GrpcCall call(channel.calls, shortCallLimit);
    const auto probe = channel.stub->MsgStream(&call);
    dovGrpc::MsgStreamRequest request = NewRequest();
    request.set_ping(pingValue);
    dovGrpc::MsgStreamReply reply;
    const bool written = probe->Write(request);
    if (written && probe->Read(&reply) && reply.pong() != pingValue)
        emit Log(tr("Failed to ping the message channel."), ZemLog::Warning);

    const grpc::Status status = probe->Finish(); // the appliance ends a probe by itself
    if (status.error_code() == grpc::UNIMPLEMENTED)
        emit Log(tr("The message channel is not implemented on the Vantel."));
    else if (!status.ok())
        emit Log(written ? tr("Failed to read from the message channel.")
                         : tr("Failed to write to the message channel."),
                 ZemLog::Warning);
    return status.ok();
}

ZemRes VtGrpcMsgHandler::Start()
{
    stream->reader = std::jthread([this] { Read(); });
    std::unique_lock lock(stream->mutex);
    stream->changed.wait_for(lock, *channel.calls.Shortened(shortCallLimit),
                             [this] { return stream->state != Stream::Opening; });
    if (stream->confirmed)
        return {};
    stream->state = std::max(stream->state, Stream::Stopping);
    stream->context.TryCancel();
    return ManagementChannel::NetworkError();
}

void VtGrpcMsgHandler::Stop()
{
    std::unique_lock lock(stream->mutex);
    if (stream->state != Stream::Running)
        return;
    stream->state = Stream::Stopping;
    dovGrpc::MsgStreamRequest request = NewRequest();
    request.set_stop(true);
    stream->call->Write(request);
    stream->changed.wait_for(lock, *channel.calls.Shortened(shortCallLimit),
                             [this] { return stream->state == Stream::Closed; });
}

void VtGrpcMsgHandler::PassEventsOn(const auto &reply)
{
    for (const auto &event : reply.generic())
        emit VtCmdSignal(NewHwUnitMsg(event));
    for (const auto &event : reply.usbruvirevent())
        emit VtCmdSignal(NewUsbRuvirEvent(event));
    for (const auto &event : reply.iplinkstate())
        emit VtCmdSignal(NewIpLinkState(event));
    for (const auto &event : reply.ipinfo())
        emit VtCmdSignal(NewIpInfo(event));
    if (reply.requestdisconnect()) {
        auto *command = new VtCmdVantelConnection(ZemCmd::QueueThread);
        command->setDisconnectUser(true);
        command->setCloseClient(reply.closeclient());
        emit VtCmdSignal(command);
    }
}

void VtGrpcMsgHandler::Read()
{
    stream->call = channel.stub->MsgStream(&stream->context);
    dovGrpc::MsgStreamRequest request = NewRequest();
    request.set_start(true);
    stream->call->Write(request);

    dovGrpc::MsgStreamReply reply;
    while (!reply.stopped() && stream->call->Read(&reply)) {
        if (std::unique_lock lock(stream->mutex); reply.started() && stream->state == Stream::Opening) {
            stream->state = Stream::Running;
            stream->confirmed = true;
            stream->changed.notify_all();
        }
        if (!reply.stopped())
            PassEventsOn(reply);
    }

    std::unique_lock lock(stream->mutex);
    const bool interrupted =
        std::exchange(stream->state, Stream::Closed) == Stream::Running && !reply.stopped();
    stream->changed.notify_all();
    lock.unlock();
    if (interrupted) {
        emit Log(tr("The message channel to the Vantel was interrupted."), ZemLog::Error);
        auto *command = new VtCmdVantelConnection(ZemCmd::QueueThread);
        command->setMsgStreamFailure(true);
        emit VtCmdSignal(command);
    }
    stream->call->Finish();
}
