#include "automation/mediator_report.h"

#include <grpcpp/create_channel.h>
#include <Mediator.grpc.pb.h>
#include <QUuid>

void ReplyMediator(quint16 mediatorPort, const QUuid &consoleUuid, quint16 port)
{
    grpc::ChannelArguments arguments;
    arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
    const auto mediator = dbGrpc::DbGrpc::NewStub(grpc::CreateCustomChannel(
        "127.0.0.1:" + std::to_string(mediatorPort), grpc::InsecureChannelCredentials(), arguments));

    grpc::ClientContext context;
    context.set_deadline(std::chrono::system_clock::now() + std::chrono::seconds(2));
    dbGrpc::Host host;
    host.set_uuid(consoleUuid.toString(QUuid::WithoutBraces).toStdString());
    host.set_portnr(port);
    dbGrpc::Empty reply;
    mediator->HostPresence(&context, host, &reply);
}
