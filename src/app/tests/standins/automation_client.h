#pragma once

#include <grpcpp/grpcpp.h>
#include <Python.grpc.pb.h>
#include <QObject>
#include <QTcpServer>
#include <thread>

/// A client of the program's automation server that only listens: to the link, and for the window's close.
class AutomationClient : QObject
{
public:
    /// The command line's word for a server that this client finds.
    QString Option() const { return "-python_api:" + QString::number(port); }

    /// Once the server runs.
    void Listen()
    {
        stub = pythonGrpc::PythonGrpc::NewStub(
            grpc::CreateChannel("127.0.0.1:" + std::to_string(port), grpc::InsecureChannelCredentials()));
        follower = std::jthread([this] { FollowTheLink(); });
        waiter = std::jthread([this] {
            pythonGrpc::WaitGuiClosedRequest request;
            request.set_timeout(-1);
            pythonGrpc::WaitGuiClosedReply reply;
            if (stub->WaitGuiClosed(&waiting, request, &reply).ok() && !reply.timeout())
                Note("closed");
        });
    }
    ~AutomationClient() override
    {
        following.TryCancel();
        waiting.TryCancel();
    }

    QStringList heard; // "started", "link 3.1 up", "closed"

private:
    static quint16 FreePort()
    {
        QTcpServer probe;
        probe.listen(QHostAddress::LocalHost);
        return probe.serverPort();
    }
    void Note(const QString &news)
    {
        QMetaObject::invokeMethod(this, [this, news] { heard += news; });
    }
    void FollowTheLink()
    {
        const auto stream = stub->MsgStream(&following);
        pythonGrpc::MsgStreamRequest request;
        request.set_start(true);
        stream->Write(request);
        for (pythonGrpc::MsgStreamReply reply; stream->Read(&reply);) {
            if (reply.started())
                Note("started");
            for (const auto &link : reply.iplinkstate())
                Note(QString("link %1.%2 %3")
                         .arg(link.slotnr())
                         .arg(link.connectornr())
                         .arg(link.linkup() ? "up" : "down"));
        }
        stream->Finish();
    }

    const quint16 port = FreePort();
    std::unique_ptr<pythonGrpc::PythonGrpc::Stub> stub;
    grpc::ClientContext following;
    grpc::ClientContext waiting;
    std::jthread follower;
    std::jthread waiter;
};
