#include "appliance/run_cmd.h"

#include "applianceclient/commands/vt_cmd_emit.h"
#include "applianceclient/vantel_client.h"

ZemRes RunCmd(VantelClient &client, std::unique_ptr<VtCmd> command)
{
    ZemRes result;
    command->setIssuerRes(&result);
    VtCmdEmit emitter;
    QObject::connect(&emitter, &VtCmdEmit::VtCmdSignal, &client, &VantelClient::VtCmdSlot,
                     Qt::DirectConnection);
    emitter.EmitCmd(command.release(), true);
    return result;
}
