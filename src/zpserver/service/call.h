#pragma once

#include "zpserver/refusal.h"
#include "zpserver/service/simulator.h"

namespace grpc
{
class ByteBuffer;
class ServerContext;
template <class Reply, class Request>
class ServerReaderWriter;
class Status;
class WriteOptions;
} // namespace grpc
struct Route;

namespace pb = dovGrpc;
using Message = google::protobuf::Message;

inline QString Text(const std::string &utf8) { return QString::fromStdString(utf8); }

/// A call while it is served. Its function begins with the simulator's mutex held; whatever waits gives the
/// mutex up meanwhile, so what was looked up before must be looked up again.
class Call
{
public:
    /// On the wire every kind of call is a stream both ways. Served as that, all take one road.
    using Stream = grpc::ServerReaderWriter<grpc::ByteBuffer, grpc::ByteBuffer>;

    Call(Simulator &simulator, Connection &connection, std::unique_lock<std::mutex> &lock, const Route &route,
         grpc::ServerContext &context, Stream &stream);
    /// From its first request to its status, with the faults that the options ask for.
    grpc::Status Run();

    /// Gives up the mutex for good, before work that takes long.
    void Unlock() { lock.unlock(); }
    /// The next request of a stream. False at its end.
    bool Read(Message &request);
    /// A reply before the last. False when the client is gone.
    bool Write(const Message &reply);
    /// The same for another thread, which doesn't hold the mutex.
    bool WriteUnlocked(const Message &reply);
    /// At most so long; a change in the simulator ends it too. False when the client is gone.
    bool Wait(QDeadlineTimer until) { return Wait(lock, until); }
    /// Ends the stream, from any thread.
    void Break();

    ZemRes NeedAdministrator() const;

    Simulator &simulator;
    Connection &connection;
    bool withLastReply = true;
    std::function<void()> afterwards; // runs with the mutex, once the last reply is on its way

private:
    bool Unlocked(const std::function<bool()> &work);
    bool Wait(std::unique_lock<std::mutex> &held, QDeadlineTimer until);
    bool Send(const Message &reply, grpc::WriteOptions options);
    ZemRes CheckAccess();
    grpc::Status Answer(const Message &request);

    std::unique_lock<std::mutex> &lock;
    const Route &route;
    const QString name;
    grpc::ServerContext &context;
    Stream &stream;
    bool hasRead = false;
    bool hasWritten = false; // with the mutex
    std::atomic<bool> broken = false;
};

/// The logical unit that a request on a capture port names.
struct NamedUnit {
    Session &session;
    const pb::SessionInfo::LogicalUnit &info;
    LogicalUnit &state;

    /// Nothing unless the session of the port has it.
    static std::optional<NamedUnit> Find(const Call &call, quint32 id)
    {
        Session *session = call.simulator.FindSession(call.connection.sessionId);
        if (!session || !session->use || !session->UnitInfo(id))
            return {};
        return NamedUnit{*session, *session->UnitInfo(id), session->use->units[id]};
    }
    static ZemRes Missing(quint32 id)
    {
        return Refusal(QString("The session has no logical unit %1.").arg(id));
    }

    QString Folder() const { return session.UnitFolder(info.uuid()); }
    void TellHolder(const EventLine::Events &events) const
    {
        if (session.use->holder)
            session.use->holder->Tell(events);
    }
};

/// Who may make a call, and where.
enum class Access {
    Anybody,      // on the control port and on a capture port
    WithoutLogin, // on the control port, as the next two
    User,
    Administrator,
    CapturePort,
    Director,
};

/// A call that is served. The function fills in the last reply, all but its word on success.
struct Route {
    template <typename Request, typename Reply>
    Route(const char *name, Access access, ZemRes (*function)(Call &, const Request &, Reply &))
        : name(name), access(access), request(&Request::default_instance()),
          reply(&Reply::default_instance()),
          serve([function](Call &call, const Message &request, Message &reply) {
              return function(call, static_cast<const Request &>(request), static_cast<Reply &>(reply));
          })
    {
    }

    /// One on a capture port, whose request names a logical unit.
    template <typename Request, typename Reply>
    Route(const char *name, ZemRes (*function)(Call &, const NamedUnit &, const Request &, Reply &))
        : name(name), access(Access::CapturePort), request(&Request::default_instance()),
          reply(&Reply::default_instance()),
          serve([function](Call &call, const Message &message, Message &reply) {
              const auto &request = static_cast<const Request &>(message);
              const std::optional<NamedUnit> unit = NamedUnit::Find(call, request.logicalunituuid());
              return unit ? function(call, *unit, request, static_cast<Reply &>(reply))
                          : NamedUnit::Missing(request.logicalunituuid());
          })
    {
    }

    const google::protobuf::MethodDescriptor *Method() const;

    const char *name;
    Access access;
    const Message *request; // empty ones, for their types
    const Message *reply;
    std::function<ZemRes(Call &, const Message &, Message &)> serve;
};
using Routes = std::vector<Route>;

// One file in calls/ for each.
Routes CaptureRoutes();
Routes DatabaseRoutes();
Routes DirectorRoutes();
Routes FileRoutes();
Routes HardwareRoutes();
Routes LoginRoutes();
Routes ProjectRoutes();
Routes SessionRoutes();
Routes TransceiverRoutes();
