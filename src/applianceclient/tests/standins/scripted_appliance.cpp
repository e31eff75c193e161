#include "applianceclient/tests/standins/scripted_appliance.h"

#include "foundation/tests/standins/zp_server_process.h"

#include <google/protobuf/message.h>
#include <google/protobuf/text_format.h>
#include <grpcpp/generic/async_generic_service.h>
#include <grpcpp/grpcpp.h>
#include <mutex>
#include <QMap>

namespace protobuf = google::protobuf;

struct ScriptedAppliance::Server : grpc::CallbackGenericService {
    grpc::ServerGenericBidiReactor *CreateReactor(grpc::GenericCallbackServerContext *context) override;

    Script Note(const QString &call, const QString &request)
    {
        const std::lock_guard lock(mutex);
        requests[call].append(request);
        return scripts.value(call);
    }

    QString address;
    std::mutex mutex;
    QMap<QString, Script> scripts;
    QMap<QString, QStringList> requests;
    std::unique_ptr<grpc::Server> listening;
};

namespace
{

std::unique_ptr<protobuf::Message> NewMessage(const protobuf::Descriptor *type)
{
    return std::unique_ptr<protobuf::Message>(
        protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
}

QString TextOf(const grpc::ByteBuffer &buffer, const protobuf::Descriptor *type)
{
    grpc::Slice bytes;
    buffer.DumpToSingleSlice(&bytes);
    const auto message = NewMessage(type);
    message->ParseFromArray(bytes.begin(), int(bytes.size()));
    for (int index = 0; index < type->field_count(); ++index) {
        const protobuf::FieldDescriptor *field = type->field(index);
        if (field->type() != protobuf::FieldDescriptor::TYPE_BYTES)
            continue;
        if (const size_t size = message->GetReflection()->GetString(*message, field).size(); size > 256)
            message->GetReflection()->SetString(message.get(), field, '<' + std::to_string(size) + '>');
    }
    return QString::fromStdString(message->ShortDebugString());
}

grpc::ByteBuffer BytesOf(const QString &text, const protobuf::Descriptor *type)
{
    const auto message = NewMessage(type);
    if (!protobuf::TextFormat::ParseFromString(text.toStdString(), message.get()))
        qFatal("No %s: %s", type->name().c_str(), qPrintable(text));
    const grpc::Slice bytes(message->SerializeAsString());
    return grpc::ByteBuffer(&bytes, 1);
}

/// One call: reads a request, writes the script's replies, and so on.
class ScriptedCall : public grpc::ServerGenericBidiReactor
{
public:
    ScriptedCall(ScriptedAppliance::Server &server, const protobuf::MethodDescriptor *method)
        : server(server), method(method)
    {
        StartRead(&buffer);
    }

private:
    void OnReadDone(bool ok) override
    {
        if (!ok)
            return Finish(grpc::Status::OK);
        const QString call = QString::fromStdString(method->name());
        const QString request = TextOf(buffer, method->input_type());
        if (const ScriptedAppliance::Script script = server.Note(call, request))
            answer = script(request);
        else if (call == "MsgStream")
            return Finish({grpc::UNIMPLEMENTED, ""});
        else
            answer = {{method->output_type()->FindFieldByName("success") ? "success: true" : ""}};
        OnWriteDone(true);
    }

    void OnWriteDone(bool ok) override
    {
        if (ok && !answer.replies.isEmpty()) {
            buffer = BytesOf(answer.replies.takeFirst(), method->output_type());
            StartWrite(&buffer);
        } else if (!ok || answer.then == ScriptedAppliance::Break) {
            Finish({grpc::UNAVAILABLE, ""});
        } else if (answer.then == ScriptedAppliance::End) {
            Finish(grpc::Status::OK);
        } else if (answer.then == ScriptedAppliance::ReadOn) {
            StartRead(&buffer);
        } else {
            EndWhenHungAndCancelled();
        }
    }

    void OnCancel() override { EndWhenHungAndCancelled(); }
    void OnDone() override { delete this; }

    /// The two may come in either order.
    void EndWhenHungAndCancelled()
    {
        if (hungOrCancelled.exchange(true))
            Finish(grpc::Status::CANCELLED);
    }

    ScriptedAppliance::Server &server;
    const protobuf::MethodDescriptor *const method;
    grpc::ByteBuffer buffer;
    ScriptedAppliance::Answer answer;
    std::atomic<bool> hungOrCancelled = false;
};

} // namespace

grpc::ServerGenericBidiReactor *
ScriptedAppliance::Server::CreateReactor(grpc::GenericCallbackServerContext *context)
{
    const QString name = QString::fromStdString(context->method()).sliced(1).replace('/', '.');
    return new ScriptedCall(*this,
                            protobuf::DescriptorPool::generated_pool()->FindMethodByName(name.toStdString()));
}

ScriptedAppliance::ScriptedAppliance() : server(std::make_unique<Server>())
{
    server->address = ZpServerProcess::RandomAddress();
    grpc::ServerBuilder builder;
    for (const char *port : {":5000", ":4999"})
        builder.AddListeningPort(server->address.toStdString() + port, grpc::InsecureServerCredentials());
    builder.RegisterCallbackGenericService(server.get());
    server->listening = builder.BuildAndStart();
}

ScriptedAppliance::~ScriptedAppliance() { server->listening->Shutdown(std::chrono::system_clock::now()); }

QHostAddress ScriptedAppliance::getAddress() const { return QHostAddress(server->address); }

void ScriptedAppliance::On(const QString &call, const Script &script)
{
    const std::lock_guard lock(server->mutex);
    server->scripts[call] = script;
}

void ScriptedAppliance::On(const QString &call, const QStringList &replies, Then then)
{
    On(call, [=](const QString &) { return Answer{replies, then}; });
}

QStringList ScriptedAppliance::Requests(const QString &call) const
{
    const std::lock_guard lock(server->mutex);
    return server->requests.value(call);
}

QString ScriptedAppliance::Packed(const QByteArray &content)
{
    const QByteArray stream = qCompress(content).sliced(4); // without Qt's own length in front
    return "\"\\x" + QString(stream.toHex(' ')).replace(' ', "\\x") + '"';
}
