#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

/// The callback server: an appliance without the message stream calls it for each of its events.
class VtGrpcIrqHandler : public LoggingQObject
{
    Q_OBJECT

public:
    explicit VtGrpcIrqHandler(LoggingQObject *parent = nullptr);
    ~VtGrpcIrqHandler() override;

    /// Listens on the first free callback port, and gives its number back.
    ZemRes Start(unsigned &port);
    unsigned getPortNr() const { return portNr; }

signals:
    /// In a thread of the server. The receiver owns the command.
    void VtCmdSignal(VtCmd *command);

private:
    struct Server;

    std::unique_ptr<Server> server;
    unsigned portNr = 0;
};
