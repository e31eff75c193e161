#include "waveviewer/model/waves_cfg_action.h"

#include "waveviewer/model/object_reorder.h"

#include <algorithm>

namespace WavesCfgAction
{

namespace
{

/// The name that the database gives a signal, or will give it once it is loaded again.
QString SdfName(const WavesCfg &wavesCfg, quint32 signalId, const QString &expected)
{
    const SignalInfo *signal = wavesCfg.getSdfIntf()->GetSignalInfo(signalId);
    return signal ? signal->getName() : expected;
}

/// No signal is both shown and hidden.
void BringBack(WavesCfg *wavesCfg, const QList<int> &signalIds)
{
    wavesCfg->Retire(wavesCfg->getHiddenWaves()->TakeWaves(
        [&](const WaveCfg *wave) { return signalIds.contains(int(wave->getSignalId())); }));
}

/// New rows for the bits of a bus, bit 0 first.
CfgObjects MakeBits(WavesCfg *wavesCfg, const WaveCfg &bus, const QList<int> &bitIds)
{
    BringBack(wavesCfg, bitIds);
    const auto name = [&](const QString &busName, qsizetype bit) {
        const qsizetype place = bus.getSwappedBus() ? bitIds.size() - 1 - bit : bit;
        return QStringLiteral("%1[%2]").arg(busName, QString::number(place)); // a name may hold "%2"
    };
    CfgObjects bits;
    for (qsizetype i = 0; i < bitIds.size(); ++i) {
        auto bit = std::make_unique<WaveCfg>();
        bit->setSignalId(quint32(bitIds[i]));
        bit->setName(name(bus.getName(), i));
        bit->setSdfName(SdfName(*wavesCfg, quint32(bitIds[i]), name(bus.getSdfName(), i)));
        bits.push_back(std::move(bit));
    }
    return bits;
}

} // namespace

int CreateBus(WavesCfg *wavesCfg, const QList<WaveCfg *> &bits, const QString &busName,
              SdfIntf::Percent *progress, bool &written)
{
    SdfAction action{SdfAction::CreateBus, {}, {}, busName};
    for (const WaveCfg *bit : bits)
        action.srcIds.prepend(int(bit->getSignalId()));
    if (const int result = wavesCfg->getSdfActionTree()->Make(action, progress, &written); result != 0)
        return result;
    const auto busId = quint32(action.dstIds.first());

    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    BringBack(wavesCfg, action.dstIds);
    auto bus = std::make_unique<WaveCfg>(*bits.first()); // looks like it
    bus->TakeChildren();
    bus->setSignalId(busId);
    bus->setName(busName);
    bus->setSdfName(SdfName(*wavesCfg, busId, busName));
    bus->setWidthInBits(quint32(bits.size()));
    bus->setValueCurrent({});

    QList<CfgObject *> replaced;
    for (WaveCfg *bit : bits) {
        bus->addChild(bit->New());
        if (bit->getParent()->getObjectType() != CfgObject::Wave)
            replaced.append(bit);
    }
    ObjectReorder reorder(wavesCfg);
    CfgObjects rows;
    rows.push_back(std::move(bus));
    reorder.Place(true, bits.first(), std::move(rows));
    reorder.Delete(replaced);
    return 0;
}

int ExpandBus(WavesCfg *wavesCfg, WaveCfg *bus, SdfIntf::Percent *progress, bool &written)
{
    written = false;
    if (!bus->HasChildren()) {
        SdfAction action{SdfAction::ExpandBus, {int(bus->getSignalId())}};
        if (const int result = wavesCfg->getSdfActionTree()->Make(action, progress, &written); result != 0)
            return result;
        const QMutexLocker lock(&wavesCfg->getObjectsMutex());
        CfgObjects bits = MakeBits(wavesCfg, *bus, action.dstIds);
        std::ranges::reverse(bits);
        bus->Insert(0, std::move(bits));
    }
    wavesCfg->UpdateObjects();
    return 0;
}

int SplitBus(WavesCfg *wavesCfg, WaveCfg *bus, SdfIntf::Percent *progress, bool &written)
{
    written = false;
    SdfAction action{SdfAction::SplitBus, {int(bus->getSignalId())}};
    if (!bus->HasChildren())
        if (const int result = wavesCfg->getSdfActionTree()->Make(action, progress, &written); result != 0)
            return result;

    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    ObjectReorder reorder(wavesCfg);
    reorder.Place(false, bus,
                  bus->HasChildren() ? bus->TakeChildren() : MakeBits(wavesCfg, *bus, action.dstIds));
    reorder.Delete({bus});
    return 0;
}

int SwapBus(WavesCfg *wavesCfg, WaveCfg *bus, SdfIntf::Percent *progress, bool &written)
{
    SdfAction action{SdfAction::SwapBus, {int(bus->getSignalId())}};
    if (const int result = wavesCfg->getSdfActionTree()->Make(action, progress, &written); result != 0)
        return result;
    const auto swappedId = quint32(action.dstIds.first());

    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    BringBack(wavesCfg, action.dstIds);
    auto before = std::make_unique<WaveCfg>(*bus);
    before->TakeChildren();

    bus->setSignalId(swappedId);
    bus->setSwappedBus(!bus->getSwappedBus());
    bus->setValueCurrent({});
    CfgObjects bits = bus->TakeChildren();
    std::ranges::reverse(bits);
    bus->Insert(0, std::move(bits));

    const QList<WaveCfg *> waves = wavesCfg->AllWaves();
    if (std::ranges::find(waves, before->getSignalId(), &WaveCfg::getSignalId) == waves.end())
        wavesCfg->getHiddenWaves()->AddWave(std::move(before));
    wavesCfg->UpdateObjects();
    return 0;
}

} // namespace WavesCfgAction
