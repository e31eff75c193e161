#include "zpserver/service/call.h"

#include "zpserver/files/accounts.h"
#include "zpserver/service/replies.h"

#include <grpcpp/grpcpp.h>
#include <grpcpp/impl/codegen/proto_utils.h>
#include <grpcpp/support/sync_stream.h>

using Coding = grpc::SerializationTraits<Message>;

const google::protobuf::MethodDescriptor *Route::Method() const
{
    return request->GetDescriptor()->file()->service(0)->FindMethodByName(name);
}

Call::Call(Simulator &simulator, Connection &connection, std::unique_lock<std::mutex> &lock,
           const Route &route, grpc::ServerContext &context, Stream &stream)
    : simulator(simulator), connection(connection), lock(lock), route(route), name(route.name),
      context(context), stream(stream)
{
}

bool Call::Write(const Message &reply)
{
    return Unlocked([&] { return WriteUnlocked(reply); });
}

bool Call::WriteUnlocked(const Message &reply) { return Send(reply, {}); }

void Call::Break() { context.TryCancel(); }

ZemRes Call::NeedAdministrator() const
{
    return Accounts(simulator.storage.getFolder()).CheckAdministrator(connection.login->userName);
}

bool Call::Unlocked(const std::function<bool()> &work)
{
    if (!lock.owns_lock())
        return work();
    lock.unlock();
    const bool result = work();
    lock.lock();
    return result;
}

/// Nothing wakes a thread whose call is cancelled, so it looks now and then.
bool Call::Wait(std::unique_lock<std::mutex> &held, QDeadlineTimer until)
{
    simulator.changed.wait_for(held, std::min(until, QDeadlineTimer(50)).remainingTimeAsDuration());
    return !context.IsCancelled();
}

bool Call::Read(Message &request)
{
    if (std::exchange(hasRead, true) && simulator.options.breaking.contains(name))
        broken = true;
    grpc::ByteBuffer bytes;
    if (broken ||
        !Unlocked([&] { return stream.Read(&bytes) && Coding::Deserialize(&bytes, &request).ok(); }))
        return false;
    simulator.sinceLastCall.start();
    if (simulator.options.trace)
        Print(name + ' ' + TraceOf(request));
    return true;
}

bool Call::Send(const Message &reply, grpc::WriteOptions options)
{
    {
        std::unique_lock held(simulator.mutex);
        QElapsedTimer waited;
        for (waited.start(); waited.elapsed() < simulator.options.delay;)
            if (!Wait(held, QDeadlineTimer(simulator.options.delay - waited.elapsed(), Qt::PreciseTimer)))
                return false;
        if (std::exchange(hasWritten, true) && simulator.options.breaking.contains(name))
            broken = true;
    }
    grpc::ByteBuffer bytes;
    bool isOwnBuffer = false;
    return !broken && Coding::Serialize(reply, &bytes, &isOwnBuffer).ok() && stream.Write(bytes, options);
}

ZemRes Call::CheckAccess()
{
    if ((route.access == Access::User || route.access == Access::Administrator) && !connection.login)
        return Refusal(QString("%1 needs a login.").arg(name));
    if (const auto left = simulator.options.refusals.find(name);
        left != simulator.options.refusals.end() && *left != 0) {
        *left -= *left != Options::always;
        return Refusal(QString("%1 is refused, as the simulator was told.").arg(name));
    }
    return route.access == Access::Administrator ? NeedAdministrator() : ZemRes();
}

grpc::Status Call::Run()
{
    const std::unique_ptr<Message> request(route.request->New());
    const auto *method = route.Method();
    if (!Read(*request)) // an upload of nothing has no request
        return method->client_streaming() ? grpc::Status::OK : grpc::Status(grpc::INVALID_ARGUMENT, {});
    while (simulator.options.hanging.contains(name))
        if (!Wait(QDeadlineTimer::Forever))
            return grpc::Status::CANCELLED;

    const bool beginsWithReply =
        method->server_streaming() && (!method->client_streaming() || name == "MsgStream");
    const bool breaks = simulator.options.breaking.contains(name);
    const grpc::Status status = breaks && !beginsWithReply ? grpc::Status::OK : Answer(*request);
    return breaks || broken ? grpc::Status(grpc::UNAVAILABLE, "The simulator broke the call.") : status;
}

grpc::Status Call::Answer(const Message &request)
{
    const std::unique_ptr<Message> reply(route.reply->New());
    const bool lacksLogin = route.access == Access::User && !connection.login;
    ZemRes result = CheckAccess();
    if (!result.HasError())
        result = route.serve(*this, request, *reply);
    if (!lock.owns_lock())
        lock.lock();
    simulator.sinceLastCall.start();

    if (result.HasError()) {
        constexpr qsizetype mostErrors = 100; // of a client that never asks for them
        connection.errors.append(result.ErrAt(0));
        if (connection.errors.size() > mostErrors)
            connection.errors.removeFirst();
        simulator.log.Add(QString("Refused %1: %2").arg(name, result.ErrAt(0).getErrMsg()));
    }
    if (!SetOutcome(*reply, result))
        return {lacksLogin ? grpc::UNAUTHENTICATED : grpc::FAILED_PRECONDITION,
                result.ErrAt(0).getErrMsg().toStdString()};
    lock.unlock();
    if (withLastReply)
        Send(*reply, grpc::WriteOptions().set_last_message());
    lock.lock();
    if (afterwards)
        afterwards();
    return grpc::Status::OK;
}
