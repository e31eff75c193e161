#include "applianceclient/engine/vt_cmd_handler_main_gui_worker.h"

#include "applianceclient/vantel_client.h"

VtCmdHandlerMainGuiWorker::VtCmdHandlerMainGuiWorker(VantelClient *client, VtCfgLink *link)
    : LoggingQObject(client), client(client), link(link)
{
}

void VtCmdHandlerMainGuiWorker::HandleStartAdminPanel() { client->ShowAdminPanel(link, *this); }

void VtCmdHandlerMainGuiWorker::VtCmdSlot(VtCmd *cmd)
{
    if (auto *addressed = dynamic_cast<VtCmdVantel *>(cmd); addressed && !addressed->getCfgLink())
        addressed->setCfgLink(link);
    client->VtCmdSlot(cmd);
}
