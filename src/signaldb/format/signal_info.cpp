#include "signaldb/format/signal_info.h"

#include <algorithm>

namespace
{
/// As its name ends, such as in "data[3]"; -1 without it.
int PlaceInBus(const SignalInfo &bit)
{
    bool isNumber = false;
    const int place = bit.getName().section('[', -1).chopped(1).toInt(&isNumber);
    return isNumber ? place : -1;
}
} // namespace

/// The file lists bits by their ids, which need not count up with their places. Former versions may have made
/// a second signal of a bit.
void SignalInfoDb::AddBit(SignalInfo &bus, const SignalInfo &bit) const
{
    const int place = PlaceInBus(bit);
    const auto placeOf = [this](int id) { return PlaceInBus(*GetSignalInfo(quint32(id))); };
    const auto next = std::ranges::upper_bound(bus.childIds, place, {}, placeOf);
    if (place < 0 || next == bus.childIds.begin() || placeOf(*std::prev(next)) != place)
        bus.childIds.insert(next, int(bit.getId()));
}

bool SignalInfoDb::AddSignal(SignalInfo signal)
{
    const quint32 id = signal.getId();
    if (byId.contains(id))
        return false;
    if (SignalInfo *parent = GetSignalInfo(signal.getParentId()); parent && signal.getParentId() != 0)
        AddBit(*parent, signal);

    ReserveId(id);
    allSignals.push_back(std::make_unique<SignalInfo>(std::move(signal)));
    byId.insert(id, allSignals.back().get());
    return true;
}

void SignalInfoDb::Clear()
{
    byId.clear();
    allSignals.clear();
    lastId = noId;
}

QList<SignalInfo *> SignalInfoDb::GetSignalInfoList() const
{
    QList<SignalInfo *> list;
    list.reserve(qsizetype(allSignals.size()));
    for (const auto &signal : allSignals)
        list.append(signal.get());
    return list;
}
