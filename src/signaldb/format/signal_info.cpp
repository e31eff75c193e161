#include "signaldb/format/signal_info.h"

bool SignalInfoDb::AddSignal(SignalInfo signal)
{
    const quint32 id = signal.getId();
    if (byId.contains(id))
        return false;
    if (SignalInfo *parent = GetSignalInfo(signal.getParentId()); parent && signal.getParentId() != 0)
        parent->AddChildId(id);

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
