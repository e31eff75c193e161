#include "appliance/cmd_handler_irq.h"

#include "applianceclient/commands/vt_cmd_events.h"

void CmdHandlerIrq::Handle(ZemCmd *cmd)
{
    if (cmd->getHandled())
        return;
    if (const auto *link = dynamic_cast<VtCmdIpLinkState *>(cmd))
        emit IpLinkState(link->getLogicalUnitUuid(), link->getLinkUp(), link->getSerialNr());
    else if (const auto *ip = dynamic_cast<VtCmdIpInfo *>(cmd))
        emit IpInfo(ip->getLogicalUnitUuid(), ip->getMatchingIpUuid(), ip->getIpUuid(),
                    ip->getEcoCompatible(), ip->getMatchingEcoId(), ip->getEcoId(), ip->getProjectIpUuid(),
                    ip->getProjectEcoId(), ip->getSerialNr());
    else if (const auto *usb = dynamic_cast<VtCmdUsbRuvirEvent *>(cmd))
        emit UsbRuvirEvent(usb->getAttached(), usb->getDetached(), usb->getName(), usb->getVendorid(),
                           usb->getProductid());
    else
        return;
    cmd->setHandled(true);
}
