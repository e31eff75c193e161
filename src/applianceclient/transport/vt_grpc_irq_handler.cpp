#include "applianceclient/transport/vt_grpc_irq_handler.h"

#include "applianceclient/transport/event_commands.h"
#include "capturetypes/zem_err_codes.h"

#include <DovGrpc.grpc.pb.h>
#include <grpcpp/server.h>
#include <grpcpp/server_builder.h>

namespace
{

constexpr unsigned firstPort = 5001;
constexpr unsigned lastPort = 5064;

using Context = grpc::ServerContext;

/// What every server of the management service answers.
class VtGrpcServiceCore : public dovGrpc::DovGrpc::Service
{
    /// No callback can fail, so the list is always empty.
    grpc::Status LastError(Context *, const dovGrpc::LastErrorRequest *, dovGrpc::LastErrorReply *) override
    {
        return grpc::Status::OK;
    }
};

class VtGrpcIrqService : public VtGrpcServiceCore
{
public:
    explicit VtGrpcIrqService(VtGrpcIrqHandler &handler) : handler(handler) {}

private:
    grpc::Status SendIrq(Context *, const dovGrpc::SendIrqRequest *irq, dovGrpc::SendIrqReply *) override
    {
        auto *command = new VtCmdVantelIrq(ZemCmd::QueueThread);
        command->setIpAddress(QHostAddress(QString::fromStdString(irq->ipaddress())));
        command->setPortNr(irq->portnr());
        command->setIrqSource(irq->irqsource());
        return PassOn(command);
    }
    grpc::Status HwUnitMsg(Context *, const dovGrpc::HwUnitMsgRequest *event,
                           dovGrpc::HwUnitMsgReply *) override
    {
        return PassOn(NewHwUnitMsg(*event));
    }
    grpc::Status IpLinkState(Context *, const dovGrpc::IpLinkStateRequest *event,
                             dovGrpc::IpLinkStateReply *) override
    {
        return PassOn(NewIpLinkState(*event));
    }
    grpc::Status IpInfo(Context *, const dovGrpc::IpInfoRequest *event, dovGrpc::IpInfoReply *) override
    {
        return PassOn(NewIpInfo(*event));
    }
    grpc::Status UsbRuvirEvent(Context *, const dovGrpc::UsbRuvirEventRequest *event,
                               dovGrpc::Empty *) override
    {
        return PassOn(NewUsbRuvirEvent(*event));
    }

    grpc::Status PassOn(VtCmd *command)
    {
        emit handler.VtCmdSignal(command);
        return grpc::Status::OK;
    }

    VtGrpcIrqHandler &handler;
};

} // namespace

struct VtGrpcIrqHandler::Server {
    Server(VtGrpcIrqHandler &handler, unsigned port) : service(handler)
    {
        grpc::ServerBuilder builder;
        // Otherwise two programs would share a port, and each get some of the other's events.
        builder.AddChannelArgument(GRPC_ARG_ALLOW_REUSEPORT, 0);
        builder.AddListeningPort("[::]:" + std::to_string(port), grpc::InsecureServerCredentials());
        builder.RegisterService(&service);
        listening = builder.BuildAndStart();
    }
    ~Server()
    {
        if (listening)
            listening->Shutdown(std::chrono::system_clock::now()); // waits for no appliance
    }

    VtGrpcIrqService service;
    std::unique_ptr<grpc::Server> listening; // null when the port is taken
};

VtGrpcIrqHandler::VtGrpcIrqHandler(LoggingQObject *parent) : LoggingQObject(parent) {}

VtGrpcIrqHandler::~VtGrpcIrqHandler() = default;

ZemRes VtGrpcIrqHandler::Start(unsigned &port)
{
    for (unsigned tried = firstPort; !server && tried <= lastPort; ++tried) {
        if (auto attempt = std::make_unique<Server>(*this, tried); attempt->listening) {
            server = std::move(attempt);
            portNr = tried;
            emit Log(tr("Started IRQ channel on port %1.").arg(portNr));
        }
    }
    port = portNr;
    return server ? ZemRes() : ZemErrCodes::Failure(ZemErrCodes::IrqChannelsUsed);
}
