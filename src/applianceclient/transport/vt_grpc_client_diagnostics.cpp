// What looks into the hardware: registers, the bit error test and the eye scan.

#include "applianceclient/commands/vs_ibert.h"
#include "applianceclient/transport/eye_scan_proxy.h"
#include "applianceclient/transport/management_channel.h"
#include "applianceclient/transport/vt_grpc_client.h"

using Stub = ManagementChannel::Stub;

namespace
{

struct RegisterAccess {
    unsigned type;
    unsigned mode;
    unsigned address;
    unsigned &data;
    unsigned mask;
};

/// The complaint names the place; its placeholders that are left stand for the fields of the access.
template <class Request, class Reply>
ZemRes Access(ManagementChannel &channel, ManagementChannel::Unary<Request, Reply> method, Request &request,
              const RegisterAccess &access, const QString &complaint)
{
    dovGrpc::MmrAcces *message = request.mutable_mmracces();
    message->set_type(access.type);
    message->set_mode(access.mode);
    message->set_addr(access.address);
    dovGrpc::MmrAccesData *word = message->add_data();
    word->set_value(access.data);
    word->set_mask(access.mask);

    Reply reply;
    if (access.type != 0)
        return channel.Call(method, request, reply);
    if (const ZemRes read = channel.Fetch(method, request, reply); read.HasError())
        return read;
    if (reply.data_size() != 1)
        return ZemErrCodes::PlainFailure(ZemErrCodes::MmrAccess, complaint.arg(access.type)
                                                                     .arg(access.mode)
                                                                     .arg(access.address)
                                                                     .arg(access.data)
                                                                     .arg(access.mask));
    access.data = reply.data(0);
    return {};
}

void WriteChannel(const VsIbertConfig &config, dovGrpc::IbertConfig &message)
{
    message.set_channelindex(config.getChId());
    message.set_resetstats(config.getResetStats());
    message.set_prbstype(ToWire(config.getPrbsType(), dovGrpc::IbertConfig::PrbsType_MAX));
    message.set_txdiffctrl(config.getTxDiffCtrl());
    message.set_dfeenable(config.getDfeEnable());
    message.set_rxinvpolarity(config.getRxInvPolarity());
    message.set_txinvpolarity(config.getTxInvPolarity());
    message.set_txreset(config.getTxReset());
    message.set_rxreset(config.getRxReset());
    message.set_txinjecterror(config.getTxInjectError());
}

VsEyeScanValue BatchOf(const dovGrpc::EyeScanValueReply &reply)
{
    VsEyeScanValue batch;
    for (const dovGrpc::EyeScanValueReply::Value &point : reply.value())
        batch.AddValue({point.chid(), point.xpos(), point.ypos(), point.value()});
    batch.setDone(reply.done());
    return batch;
}

} // namespace

ZemRes VtGrpcClient::MmrWrite(unsigned address, unsigned data, unsigned mask)
{
    dovGrpc::MmrAccessRequest request;
    request.set_write(true);
    request.set_address(address);
    request.set_data(data);
    request.set_mask(mask);
    return channel->Call(&Stub::MmrAccess, request);
}

ZemRes VtGrpcClient::MmrRead(unsigned address, unsigned &data)
{
    dovGrpc::MmrAccessRequest request;
    request.set_address(address);
    dovGrpc::MmrAccessReply reply;
    const ZemRes result = channel->Fetch(&Stub::MmrAccess, request, reply);
    if (reply.success())
        data = reply.data();
    return result;
}

ZemRes VtGrpcClient::MmrAccessRuvir(unsigned bank, unsigned index, unsigned type, unsigned mode,
                                    unsigned address, unsigned &data, unsigned mask)
{
    dovGrpc::MmrAccesRuvirRequest request;
    request.set_bank(bank);
    request.set_index(index);
    const QString complaint = tr("Following MMR access to probe failed with no returned data:\nbank : %1\n"
                                 "index : %2\n\ntype : %3\nmode : %4\n\naddr : %5\ndata : %6\nmask : %7\n");
    return Access(*channel, &Stub::MmrAccesRuvir, request, {type, mode, address, data, mask},
                  complaint.arg(bank).arg(index));
}

ZemRes VtGrpcClient::MmrAccessIp(unsigned linkIndex, unsigned type, unsigned mode, unsigned address,
                                 unsigned &data, unsigned mask)
{
    dovGrpc::MmrAccesIpRequest request;
    request.set_linkindex(linkIndex);
    const QString complaint = tr("Following MMR access to probe failed with no returned data:\n"
                                 "linkIndex : %1\ntype : %2\nmode : %3\n\naddr : %4\ndata : %5\nmask : %6\n");
    return Access(*channel, &Stub::MmrAccesIp, request, {type, mode, address, data, mask},
                  complaint.arg(linkIndex));
}

ZemRes VtGrpcClient::ConfigIbert(const VsCmdConfigIbert &command)
{
    dovGrpc::IbertConfigRequest request;
    request.set_logicalunituuid(command.getLinkUuid());
    for (const int index : command.ConfigChannels())
        WriteChannel(*command.Config(index), *request.add_ibertconfig());
    return channel->Call(&Stub::IbertConfig, request);
}

ZemRes VtGrpcClient::ControlIbert(const VsCmdControlIbert &command)
{
    dovGrpc::IbertControlRequest request;
    request.set_logicalunituuid(command.getLinkUuid());
    if (const VsIbertControl *control = command.getIbertControl()) {
        for (int index = 0; index < control->ChIdCount(); ++index)
            request.add_channelindex(unsigned(control->ChIdAt(index)));
        request.set_start(control->getStart());
        request.set_stop(control->getStop());
    }
    return channel->Call(&Stub::IbertControl, request);
}

ZemRes VtGrpcClient::ReqIbertState(const VsCmdIbertState &command, VsIbertState &state)
{
    dovGrpc::IbertStateRequest request;
    request.set_logicalunituuid(command.getLinkUuid());
    dovGrpc::IbertStateReply reply;
    const ZemRes result = channel->Call(&Stub::IbertState, request, reply, shortCallLimit);
    for (const dovGrpc::IbertState &message : reply.ibertstate()) {
        VsIbertChannelState lane;
        lane.setChId(message.channelindex());
        lane.setLocked(message.locked());
        lane.setBits(message.bits());
        lane.setErrors(message.errors());
        lane.setBitErrorRate(message.biterrorrate());
        state.AddState(lane);
    }
    return result;
}

ZemRes VtGrpcClient::EyeScanControl(unsigned logicalUnitUuid, VsCmdEyeScanControl &command)
{
    const VsEyeScanRequest &scan = *command.getRequest();
    dovGrpc::EyeScanControlRequest request;
    request.set_logicalunituuid(logicalUnitUuid);
    request.set_start(scan.getStart());
    request.set_stop(scan.getStop());
    for (int index = 0; index < scan.ConfigCount(); ++index) {
        dovGrpc::EyeScanControlRequest::Config *config = request.add_config();
        config->set_chid(scan.ConfigAt(index).chId);
        config->set_scantype(ToWire(scan.ConfigAt(index).scanType, dovGrpc::ScanType_MAX));
    }
    dovGrpc::EyeScanControlReply reply;
    const ZemRes result = channel->Call(&Stub::EyeScanControl, request, reply);
    if (VsEyeScanReply *grids = command.getReply()) {
        for (const dovGrpc::EyeScanControlReply::Config &grid : reply.config())
            grids->AddConfig({grid.chid(), grid.xsteps(), grid.ysteps()});
    }
    return result;
}

ZemRes VtGrpcClient::EyeScanValue(unsigned logicalUnitUuid, unsigned channelIndex, EyeScanProxy *proxy,
                                  std::stop_token cancel)
{
    if (!channel->stub)
        return ManagementChannel::NotConnected();
    dovGrpc::EyeScanValueRequest request;
    request.set_logicalunituuid(logicalUnitUuid);
    request.set_channelindex(channelIndex);
    GrpcCall call(channel->calls, {});
    const std::stop_callback onCancel(cancel, [&call] { call.TryCancel(); });
    bool done = false;
    channel->ReadStream(call, &Stub::EyeScanValue, request, [&](const dovGrpc::EyeScanValueReply &reply) {
        if (reply.started())
            proxy->setStarted(true);
        if (reply.value_size() > 0)
            proxy->SendEyeScanValue(BatchOf(reply));
        done = reply.done();
        return !done;
    });
    return done ? ZemRes() : ManagementChannel::NetworkError();
}
