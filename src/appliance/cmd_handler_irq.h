#pragma once

#include "foundation/commands/zem_cmd_handler.h"

/// What the capture hardware reports by itself, as signals. They leave the thread of the appliance's client.
/// The serial number is that of the appliance.
class CmdHandlerIrq : public ZemCmdHandler
{
    Q_OBJECT

public:
    using ZemCmdHandler::ZemCmdHandler;

    void Handle(ZemCmd *cmd) override;

signals:
    /// The transceiver link to the debug core in the FPGA came up or went down.
    void IpLinkState(quint32 logicalLinkUuid, bool linkUp, const QString &serialNr = {});
    /// Which debug core was found in the FPGA, and how it fits to the project.
    void IpInfo(quint32 logicalUnitUuid, bool matchingIpUuid, const QString &ipUuid, bool ecoCompatible,
                bool matchingEcoId, quint16 ecoId, const QString &projectIpUuid, quint16 projectEcoId,
                const QString &serialNr = {});
    void UsbRuvirEvent(bool attached, bool detached, const QString &name, quint32 vendorId,
                       quint32 productId);
};
