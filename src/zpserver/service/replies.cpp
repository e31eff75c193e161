#include "zpserver/service/replies.h"

#include "DovGrpc.pb.h"
#include "VdGrpc.pb.h"

namespace
{

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

template <typename T>
T *As(Message &message)
{
    return google::protobuf::DynamicCastToGenerated<T>(&message);
}

/// False when the message has no such field.
bool SetFlag(Message &message, const char *name, bool value)
{
    const FieldDescriptor *field = message.GetDescriptor()->FindFieldByName(name);
    if (field)
        message.GetReflection()->SetBool(&message, field, value);
    return field;
}

void ClearBytes(Message &message)
{
    std::vector<const FieldDescriptor *> fields;
    message.GetReflection()->ListFields(message, &fields);
    for (const FieldDescriptor *field : fields) {
        if (field->type() == FieldDescriptor::TYPE_BYTES)
            message.GetReflection()->ClearField(&message, field);
        else if (field->type() == FieldDescriptor::TYPE_MESSAGE && !field->is_repeated())
            ClearBytes(*message.GetReflection()->MutableMessage(&message, field));
    }
}

} // namespace

bool SetOutcome(Message &reply, const ZemRes &result)
{
    SetFlag(reply, "done", true);
    if (!result.HasError()) {
        const FieldDescriptor *aborted = reply.GetDescriptor()->FindFieldByName("aborted");
        SetFlag(reply, "success", !aborted || !reply.GetReflection()->GetBool(reply, aborted));
        return true;
    }

    const ZemResErr &error = result.ErrAt(0);
    if (auto *count = As<dovGrpc::SessionCountReply>(reply)) {
        count->set_sessions(-1);
        return true;
    }
    if (auto *nic = As<dovGrpc::SetNicAddressReply>(reply))
        nic->set_errorcode(error.getErr());
    if (auto *update = As<vdGrpc::SystemUpdateReply>(reply)) {
        update->set_message(error.getErrMsg().toStdString());
        update->set_messagetype(LogMessage::Error);
    }
    if (auto *restart = As<vdGrpc::RestartReply>(reply)) {
        restart->mutable_res()->set_errorcode(error.getErr());
        restart->mutable_res()->set_errormessage(error.getErrMsg().toStdString());
    }
    SetFlag(reply, "endOfFile", true); // else the client takes the download for broken, and asks no reason
    return SetFlag(reply, "success", false);
}

QString TraceOf(const Message &request)
{
    const std::unique_ptr<Message> shown(request.New());
    shown->CopyFrom(request);
    if (!As<dovGrpc::SetCaptureConfigRequest>(*shown)) // whose bytes are its settings
        ClearBytes(*shown);
    return QString::fromStdString(shown->ShortDebugString());
}
