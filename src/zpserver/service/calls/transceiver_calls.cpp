#include "zpserver/service/call.h"

#include <cmath>

namespace
{

bool IsLocked(const LaneTests &lane) { return lane.started && lane.polaritiesAgree; }

/// The bit error test names a lane by its place among those in use. Its bits are counted up to now.
LaneTests &LaneAt(const NamedUnit &unit, quint32 position)
{
    LaneTests &lane = unit.state.lanes[unit.info.usedlanes(int(position))];
    if (IsLocked(lane))
        lane.bits += double(lane.sinceCounted.nsecsElapsed()); // 10^9 a second
    lane.sinceCounted.start();
    return lane;
}

ZemRes NoChannel(quint32 id) { return Refusal(QString("The logical unit has no channel %1.").arg(id)); }

ZemRes IbertConfig(Call &, const NamedUnit &unit, const pb::IbertConfigRequest &request,
                   pb::IbertConfigReply &)
{
    for (const pb::IbertConfig &config : request.ibertconfig())
        if (config.channelindex() >= quint32(unit.info.usedlanes_size()))
            return NoChannel(config.channelindex());
    for (const pb::IbertConfig &config : request.ibertconfig()) {
        LaneTests &lane = LaneAt(unit, config.channelindex());
        lane.polaritiesAgree = config.rxinvpolarity() == config.txinvpolarity();
        if (config.resetstats())
            lane.bits = lane.errors = 0;
        if (config.txinjecterror() && IsLocked(lane))
            ++lane.errors;
    }
    return {};
}

ZemRes IbertControl(Call &, const NamedUnit &unit, const pb::IbertControlRequest &request,
                    pb::IbertControlReply &)
{
    for (const quint32 position : request.channelindex())
        if (position >= quint32(unit.info.usedlanes_size()))
            return NoChannel(position);
    for (const quint32 position : request.channelindex()) {
        LaneTests &lane = LaneAt(unit, position);
        if (request.restart())
            lane.bits = lane.errors = 0;
        lane.started = (lane.started || request.start() || request.restart()) && !request.stop();
    }
    return {};
}

ZemRes IbertState(Call &, const NamedUnit &unit, const pb::IbertStateRequest &, pb::IbertStateReply &reply)
{
    for (quint32 position = 0; position < quint32(unit.info.usedlanes_size()); ++position) {
        const LaneTests &lane = LaneAt(unit, position);
        pb::IbertState *state = reply.add_ibertstate();
        state->set_channelindex(position);
        state->set_locked(IsLocked(lane));
        state->set_bits(lane.bits);
        state->set_errors(lane.errors);
        state->set_biterrorrate(lane.bits > 0 ? lane.errors / lane.bits : 0);
    }
    return {};
}

/// An eye scan names a lane by its number.
bool UsesLane(const NamedUnit &unit, quint32 number)
{
    return std::ranges::count(unit.info.usedlanes(), number) > 0;
}

ZemRes EyeScanControl(Call &call, const NamedUnit &unit, const pb::EyeScanControlRequest &request,
                      pb::EyeScanControlReply &reply)
{
    for (const auto &config : request.config())
        if (!UsesLane(unit, config.chid()))
            return NoChannel(config.chid());
    for (const auto &config : request.config()) {
        const quint32 steps = config.scantype() == pb::HighRes ? 65 : 17;
        LaneTests &lane = unit.state.lanes[config.chid()];
        lane.eyeSteps = request.start() && !request.stop() ? steps : 0;
        lane.eyeStops += request.stop();
        pb::EyeScanControlReply::Config *grid = reply.add_config();
        grid->set_chid(config.chid());
        grid->set_xsteps(steps);
        grid->set_ysteps(steps);
    }
    call.simulator.changed.notify_all();
    return {};
}

/// The eye is a diamond.
void AddColumn(pb::EyeScanValueReply &reply, quint32 lane, quint32 x, quint32 steps)
{
    const auto fromMiddle = [&](quint32 position) { return std::abs(2.0 * position / (steps - 1) - 1); };
    for (quint32 y = 0; y < steps; ++y) {
        pb::EyeScanValueReply::Value *point = reply.add_value();
        point->set_chid(lane);
        point->set_xpos(x);
        point->set_ypos(y);
        point->set_value(std::pow(10, 8 * std::min(fromMiddle(x) + fromMiddle(y), 1.0) - 8.5));
    }
}

ZemRes EyeScanValue(Call &call, const NamedUnit &unit, const pb::EyeScanValueRequest &request,
                    pb::EyeScanValueReply &reply)
{
    const quint32 number = request.channelindex();
    if (!UsesLane(unit, number))
        return NoChannel(number);
    const int stops = unit.state.lanes[number].eyeStops;
    // Null once the scan is stopped or the session is left.
    const auto scannedLane = [&]() -> LaneTests * {
        const std::optional<NamedUnit> now = NamedUnit::Find(call, request.logicalunituuid());
        return now && now->state.lanes[number].eyeStops == stops ? &now->state.lanes[number] : nullptr;
    };

    reply.set_started(true); // the client waits for this before it starts the scan
    quint32 steps = 0;
    for (quint32 x = 0; (x == 0 || x < steps) && call.Write(reply); ++x) {
        reply.Clear();
        while (steps == 0 && scannedLane() && (steps = std::exchange(scannedLane()->eyeSteps, 0)) == 0)
            if (!call.Wait(QDeadlineTimer::Forever))
                return {};
        for (const QDeadlineTimer column(20, Qt::PreciseTimer); !column.hasExpired() && call.Wait(column);) {
        }
        if (!scannedLane())
            break;
        AddColumn(reply, number, x, steps);
    }
    return {};
}

} // namespace

Routes TransceiverRoutes()
{
    return {
        {"IbertConfig", IbertConfig},       {"IbertControl", IbertControl}, {"IbertState", IbertState},
        {"EyeScanControl", EyeScanControl}, {"EyeScanValue", EyeScanValue},
    };
}
