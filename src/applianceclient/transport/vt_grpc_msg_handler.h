#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

class ManagementChannel;

/// The message stream of a control channel: reads the appliance's events in a thread of its own, and turns
/// each into a command.
class VtGrpcMsgHandler : public LoggingQObject
{
    Q_OBJECT

public:
    explicit VtGrpcMsgHandler(ManagementChannel &channel);
    /// Cuts off a stream that still runs.
    ~VtGrpcMsgHandler() override;

    /// Whether the appliance has a message stream.
    bool Probe();
    /// Returns when the appliance has confirmed the stream. From then on a break is reported as a command.
    ZemRes Start();
    /// Asks the appliance to end the stream, and gives it a short time to do so.
    void Stop();

signals:
    /// In the reading thread. The receiver owns the command.
    void VtCmdSignal(VtCmd *command);

private:
    struct Stream;

    void Read();
    void PassEventsOn(const auto &reply);

    ManagementChannel &channel;
    const std::unique_ptr<Stream> stream;
};
