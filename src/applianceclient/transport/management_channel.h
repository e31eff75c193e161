#pragma once

#include "applianceclient/transport/grpc_call.h"
#include "capturetypes/zem_err_codes.h"

#include <DovGrpc.grpc.pb.h>
#include <QObject>

/// What all calls of a VtGrpcClient share: the stub, and the rules by which an answer becomes a result.
/// Only the files of this folder include it, since the generated header is dear.
class ManagementChannel
{
public:
    using Stub = dovGrpc::DovGrpc::Stub;
    template <class Request, class Reply>
    using Unary = grpc::Status (Stub::*)(grpc::ClientContext *, const Request &, Reply *);
    template <class Request, class Reply>
    using Streaming = std::unique_ptr<grpc::ClientReader<Reply>> (Stub::*)(grpc::ClientContext *,
                                                                           const Request &);

    /// Fails when there is no stub, or the call doesn't get through; the reply is empty then.
    template <class Request, class Reply>
    ZemRes Exchange(Unary<Request, Reply> method, const Request &request, Reply &reply,
                    CallLimit limit = longCallLimit)
    {
        if (!stub)
            return NotConnected();
        GrpcCall call(calls, limit);
        if ((*stub.*method)(&call, request, &reply).ok())
            return {};
        reply.Clear();
        return NetworkError();
    }

    /// An exchange whose reply says whether the appliance did what was asked.
    template <class Request, class Reply>
    ZemRes Call(Unary<Request, Reply> method, const Request &request, Reply &reply,
                CallLimit limit = longCallLimit)
    {
        const ZemRes result = Exchange(method, request, reply, limit);
        return result.HasError() || reply.success() ? result : Refusal();
    }

    /// A call whose reply says nothing else.
    template <class Request, class Reply>
    ZemRes Call(Unary<Request, Reply> method, const Request &request, CallLimit limit = longCallLimit)
    {
        Reply reply;
        return Call(method, request, reply, limit);
    }

    /// A call that is made for what its reply holds. Without that it has failed, even with mere warnings.
    template <class Request, class Reply>
    ZemRes Fetch(Unary<Request, Reply> method, const Request &request, Reply &reply,
                 CallLimit limit = longCallLimit)
    {
        ZemRes result = Call(method, request, reply, limit);
        return result.HasError() || reply.success() ? result : result += Refused();
    }

    /// Gives each reply to take, until that returns false or the stream ends. False when it broke off.
    template <class Request, class Reply, class Take>
    bool ReadStream(GrpcCall &call, Streaming<Request, Reply> method, const Request &request, Take take)
    {
        const auto reader = (*stub.*method)(&call, request);
        for (Reply reply; reader->Read(&reply);) {
            if (!take(reply)) {
                call.TryCancel(); // Finish would wait for an appliance that goes on
                reader->Finish();
                return true;
            }
        }
        return reader->Finish().ok();
    }

    /// Tells the appliance to end a stream. When it doesn't, the stream is cut off.
    template <class Request, class Reply>
    ZemRes Abort(Unary<Request, Reply> method, CallKind stream)
    {
        const ZemRes result = Call(method, Request(), shortCallLimit);
        if (result.HasError())
            calls.Cancel(stream);
        return result;
    }

    /// What the appliance has to say about the last call.
    ZemRes LastError();
    /// The same after a refusal, which mustn't look like success when the appliance says nothing.
    ZemRes Refusal();

    static ZemRes Refused()
    {
        return ZemErrCodes::Failure(ZemErrCodes::Network, QObject::tr("The Vantel refused the request."));
    }
    static ZemRes NotConnected() { return ZemErrCodes::Failure(ZemErrCodes::NotConnected); }
    static ZemRes NetworkError() { return ZemErrCodes::Failure(ZemErrCodes::Network); }

    std::unique_ptr<Stub> stub; // set once, before the first call
    RunningCalls calls;
    std::atomic<bool> downloadAbortAsked = false; // since the last download began
};

inline QString FromWire(const std::string &text) { return QString::fromStdString(text); }
inline std::string ToWire(const QString &text) { return text.toStdString(); }

/// The value of a message's enumeration with this number, or the first one when there is none.
template <class Enum>
Enum ToWire(qint64 number, Enum last)
{
    return Enum(number >= 0 && number <= last ? number : 0);
}

/// Flash images and large projects travel in slices of this many bytes.
constexpr qsizetype sliceSize = 32768;

/// Gives the request of a stream the slice that begins at the offset.
void SetSlice(auto &request, const QByteArray &content, qsizetype offset)
{
    request.set_start(offset == 0);
    request.set_last(offset + sliceSize >= content.size());
    request.set_data(content.constData() + offset, size_t(std::min(sliceSize, content.size() - offset)));
}

/// Ends the stream of the slices. Its status only comes when every reply has been read.
template <class Request, class Reply>
void CloseUpload(grpc::ClientReaderWriter<Request, Reply> &stream)
{
    stream.WritesDone();
    for (Reply unread; stream.Read(&unread);) {
    }
    stream.Finish();
}
