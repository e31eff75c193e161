#pragma once

#include "foundation/tests/standins/zp_server_process.h"
#include "zpserver/tests/capture_xml.h"

#include "DovGrpc.pb.h"
#include "foundation/tests/standins/waiting.h"
#include "VdGrpc.pb.h"

#include <google/protobuf/text_format.h>
#include <grpcpp/grpcpp.h>
#include <grpcpp/impl/codegen/proto_utils.h>
#include <grpcpp/support/sync_stream.h>
#include <QThread>

namespace pb = dovGrpc;
using Message = google::protobuf::Message;

/// A call of any kind, known by its name in the schemas. Messages are written in their text form.
class PlainCall
{
public:
    PlainCall(grpc::Channel &channel, const QString &name)
        : method(MethodOf(name)), path('/' + method->service()->full_name() + '/' + method->name())
    {
        context.set_deadline(std::chrono::system_clock::now() + std::chrono::seconds(60));
        stream.reset(grpc::internal::ClientReaderWriterFactory<Message, Message>::Create(
            &channel, {path.c_str(), grpc::internal::RpcMethod::BIDI_STREAMING}, &context));
    }

    static const google::protobuf::MethodDescriptor *MethodOf(const QString &name)
    {
        const auto *method =
            vdGrpc::Res::descriptor()->file()->service(0)->FindMethodByName(name.toStdString());
        return method ? method
                      : pb::Empty::descriptor()->file()->service(0)->FindMethodByName(name.toStdString());
    }

    bool Write(const QString &text)
    {
        const std::unique_ptr<Message> request = New(method->input_type());
        if (!google::protobuf::TextFormat::ParseFromString(text.toStdString(), request.get()))
            qFatal("No request: %s", qPrintable(text));
        return stream->Write(*request);
    }
    template <typename Reply>
    bool Read(Reply &reply)
    {
        return stream->Read(&reply);
    }
    /// The next reply; empty at the end.
    QString Read()
    {
        const std::unique_ptr<Message> reply = New(method->output_type());
        return Read(*reply) ? QString::fromStdString(reply->ShortDebugString()) : QString();
    }
    /// The replies that remain, one a line, and then a status other than OK as "status 14".
    QString Finish()
    {
        stream->WritesDone();
        QStringList lines;
        for (const std::unique_ptr<Message> reply = New(method->output_type()); Read(*reply);)
            lines.append(QString::fromStdString(reply->ShortDebugString()));
        if (const grpc::Status status = stream->Finish(); !status.ok())
            lines.append(QString("status %1").arg(status.error_code()));
        return lines.join('\n');
    }
    void Cancel() { context.TryCancel(); }

private:
    static std::unique_ptr<Message> New(const google::protobuf::Descriptor *type)
    {
        return std::unique_ptr<Message>(
            google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
    }

    const google::protobuf::MethodDescriptor *const method;
    const std::string path;
    grpc::ClientContext context;
    std::unique_ptr<grpc::ClientReaderWriter<Message, Message>> stream;
};

/// One connection to a port of the server.
class PlainChannel
{
public:
    PlainChannel(const QString &address, quint32 port)
    {
        grpc::ChannelArguments arguments;
        arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
        arguments.SetInt(GRPC_ARG_USE_LOCAL_SUBCHANNEL_POOL, 1);
        channel = grpc::CreateCustomChannel(QString("ipv4:%1:%2").arg(address).arg(port).toStdString(),
                                            grpc::InsecureChannelCredentials(), arguments);
    }

    std::unique_ptr<PlainCall> Open(const QString &name, const QString &request = {}) const
    {
        auto call = std::make_unique<PlainCall>(*channel, name);
        call->Write(request);
        return call;
    }
    /// All of the answer as text.
    QString operator()(const QString &name, const QString &request = {}) const
    {
        return Open(name, request)->Finish();
    }
    /// The last reply.
    template <typename Reply>
    Reply Ask(const QString &name, const QString &request = {}) const
    {
        const std::unique_ptr<PlainCall> call = Open(name, request);
        Reply last;
        for (Reply next; call->Read(next);)
            last = next;
        call->Finish();
        return last;
    }
    bool Does(const QString &name, const QString &request = {}) const
    {
        return (*this)(name, request).section('\n', -1).contains("success: true");
    }
    /// Code and text of what LastError says after a call that is refused; empty for one that isn't.
    QString Refusal(const QString &name, const QString &request = {}) const
    {
        if (Does(name, request))
            return {};
        QString text;
        const auto errors = Ask<pb::LastErrorReply>("LastError");
        for (const pb::ErrorReply &error : errors.error())
            text += QString::number(quint32(error.error()), 16) + ' ' +
                    QString::fromStdString(error.errormessage());
        return text;
    }

private:
    std::shared_ptr<grpc::Channel> channel;
};

/// A client that is logged in.
class PlainClient
{
public:
    static constexpr char firstUnit[] = "logicalUnitUuid: 101 ";
    static constexpr char core[] = "11111111-2222-3333-4444-555555555555";

    static QString Login(const QString &name, const QString &password)
    {
        return QString("userName: '%1' password: '%2' ").arg(name, ZpServerProcess::Digest(password));
    }

    /// The password is the name, too.
    PlainClient(const ZpServerProcess &server, const QString &name)
        : address(server.getAddress()), control(address, 5000),
          loginId(control.Ask<pb::ConnectUserReply>("ConnectUser", Login(name, name)).uuid())
    {
    }

    bool Listen()
    {
        events = control.Open("MsgStream", "start: true");
        return events->Read() == "started: true";
    }
    bool Take(const QString &how = "connect")
    {
        session = control.Ask<pb::SessionUseReply>("SessionUse", "sessionUuid: 1 " + how + ": true");
        capture = PlainChannel(address, session.portnr());
        return session.success();
    }
    /// One whose two capture units have 1,024 MiB each.
    bool SendProject(const QString &name = "a.vpf")
    {
        return capture.Does(
            "SendProjectFile",
            firstUnit + QString("sessionUuid: 1 fileName: '%1' fileContent: 'xml' ipUuid: '%2' ecoId: 3 "
                                "memorySegment {size: 1024} memorySegment {uuid: 1 size: 1024}")
                            .arg(name, core));
    }
    static QString ConfigRequest(const CaptureXml &xml,
                                 const QString &summary = "ruvirInfo {name: 'a' width: 32 isTrigger: true}")
    {
        return firstUnit + QString("captureUnitIndex: %1 data: '%2' vantelConfig {samplesFile: 'c.sdf' %3}")
                               .arg(QString::number(xml.unit), xml.Text().simplified(), summary);
    }
    bool Control(const QString &action)
    {
        return capture.Does("CaptureStartStop", firstUnit + ("captureUnitIndex: 0 " + action) + ": true");
    }
    template <typename... Summary>
    bool Start(const CaptureXml &xml, const Summary &...summary)
    {
        return capture.Does("SetCaptureConfig", ConfigRequest(xml, summary...)) && Control("start");
    }
    pb::CaptureStateReply State() const
    {
        return capture.Ask<pb::CaptureStateReply>("CaptureState", firstUnit);
    }
    /// The first state that is this one, or the last one before the time is up.
    pb::CaptureStateReply WaitFor(quint32 state) const
    {
        const QDeadlineTimer limit(patience);
        pb::CaptureStateReply now;
        while ((now = State()).success() && now.state() != state && now.state() != 9 && !limit.hasExpired())
            QThread::msleep(2);
        return now;
    }

    const QString address;
    PlainChannel control;
    const quint32 loginId;
    PlainChannel capture = control;
    pb::SessionUseReply session;
    std::unique_ptr<PlainCall> events;
};
