#include "zpserver/service/call.h"

namespace
{

bool HasProbe(const Call &call)
{
    return !call.simulator.options.appliance && call.simulator.options.probeAttached;
}

ZemRes GetUsbRuvirState(Call &call, const pb::Empty &, pb::GetUsbRuvirStateReply &reply)
{
    if (!HasProbe(call))
        return {};
    reply.set_connected(true);
    reply.set_inuse(
        std::ranges::any_of(call.simulator.sessions, [](const Session &each) { return !!each.use; }));
    reply.set_name(Simulator::probeName);
    return {};
}

ZemRes GetUsbRuvirInfo(Call &call, const pb::Empty &, pb::GetUsbRuvirInfoReply &reply)
{
    if (!HasProbe(call))
        return {};
    reply.set_serialnumber(call.simulator.options.serial.toStdString());
    reply.set_fpgarevision(0x0100);
    return {};
}

ZemRes WriteFlash(const QString &folder, const pb::ProgramFlashRequest &request)
{
    constexpr quint32 nrOfTargets = 3;
    constexpr quint64 flashSize = 16 << 20;
    if (request.target() >= nrOfTargets)
        return Refusal(QString("The flash has no target %1.").arg(request.target()));
    if (request.address() + quint64(request.data().size()) > flashSize)
        return Refusal("The data ends beyond the 16 MiB of the flash.");
    QFile file(QString("%1/flash%2.bin").arg(folder, QString::number(request.target())));
    const auto length = qint64(request.data().size());
    if (file.open(QIODevice::ReadWrite) && file.seek(request.address()) &&
        file.write(request.data().data(), length) == length && file.flush())
        return {};
    return Refusal(QString("Failed to write the flash: %1.").arg(file.errorString()));
}

ZemRes ProgramFlash(Call &call, const pb::ProgramFlashRequest &first, pb::ProgramFlashReply &reply)
{
    pb::ProgramFlashRequest request = first;
    reply.set_success(true);
    do {
        const ZemRes written = WriteFlash(call.simulator.storage.getFolder(), request);
        if (written.HasError() || request.last())
            return written;
    } while (call.Write(reply) && call.Read(request));
    call.withLastReply = false; // each request has had its own
    return {};
}

ZemRes SetNicAddress(Call &call, const pb::SetNicAddressRequest &request, pb::SetNicAddressReply &)
{
    Simulator &simulator = call.simulator;
    const QHostAddress address(Text(request.address()));
    if (!simulator.options.appliance || request.name() != "eth0")
        return Refusal(QString("There is no changeable NIC '%1'.").arg(Text(request.name())));
    if (!IsLoopback(address))
        return Refusal(QString("'%1' is no address of 127.0.0.0/8.").arg(Text(request.address())));

    const bool moves = address != simulator.nic.address;
    if (moves) {
        std::optional<Nic> next = Nic::Open(address); // those who come early wait there
        if (!next)
            return Refusal(QString("The ports of %1 are taken.").arg(address.toString()));
        simulator.nextNic = std::move(next);
        call.afterwards = [&simulator, delay = std::max(request.delay(), 0)] {
            simulator.moveTime.setRemainingTime(delay, Qt::PreciseTimer);
            simulator.wakeMainLoop();
        };
    }
    Nic &nic = moves ? *simulator.nextNic : simulator.nic;
    nic.subnet = QHostAddress(Text(request.subnet()));
    nic.gateway = QHostAddress(Text(request.gateway()));
    return {};
}

enum RegisterKind : quint32 { Plain, OfProbe, OfCore };

void WriteRegister(quint32 &value, quint32 data, quint32 mask) { value = (value & ~mask) | (data & mask); }

ZemRes MmrAccess(Call &call, const pb::MmrAccessRequest &request, pb::MmrAccessReply &reply)
{
    quint32 &value = call.simulator.registers[{Plain, 0, 0, request.address()}];
    if (request.write())
        WriteRegister(value, request.data(), request.mask());
    else
        reply.set_data(value);
    return {};
}

template <typename Reply>
ZemRes AccessRegister(quint32 &value, const pb::MmrAcces &access, Reply &reply)
{
    enum Type { Read, Write, WriteUnderMask };
    if (access.type() > WriteUnderMask)
        return Refusal(QString("There is no register access of type %1.").arg(access.type()));
    if (access.type() == Read)
        reply.add_data(value);
    else if (access.data_size() != 1)
        return Refusal("A register is written with one word.");
    else
        WriteRegister(value, access.data(0).value(), access.type() == Write ? ~0U : access.data(0).mask());
    return {};
}

ZemRes MmrAccesRuvir(Call &call, const pb::MmrAccesRuvirRequest &request, pb::MmrAccesRuvirReply &reply)
{
    const pb::MmrAcces &access = request.mmracces();
    return AccessRegister(call.simulator.registers[{OfProbe, request.bank(), request.index(), access.addr()}],
                          access, reply);
}

ZemRes MmrAccesIp(Call &call, const pb::MmrAccesIpRequest &request, pb::MmrAccesIpReply &reply)
{
    const pb::MmrAcces &access = request.mmracces();
    return AccessRegister(call.simulator.registers[{OfCore, request.linkindex(), 0, access.addr()}], access,
                          reply);
}

} // namespace

Routes HardwareRoutes()
{
    return {
        {"GetUsbRuvirState", Access::User, GetUsbRuvirState},
        {"GetUsbRuvirInfo", Access::User, GetUsbRuvirInfo},
        {"ProgramFlash", Access::User, ProgramFlash},
        {"SetNicAddress", Access::Administrator, SetNicAddress},
        {"MmrAccess", Access::CapturePort, MmrAccess},
        {"MmrAccesRuvir", Access::CapturePort, MmrAccesRuvir},
        {"MmrAccesIp", Access::CapturePort, MmrAccesIp},
    };
}
