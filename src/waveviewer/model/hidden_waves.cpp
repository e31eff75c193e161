#include "hidden_waves.h"

void HiddenWaves::AddWave(std::unique_ptr<CfgObject> wave)
{
    auto *added = static_cast<WaveCfg *>(wave.get());
    TakeWave(added->getSignalId());
    waves.insert(added->getSignalId(), added);
    added->setSelected(false);
    added->setExpanded(false);
    addChild(std::move(wave));
}

std::unique_ptr<CfgObject> HiddenWaves::TakeWave(quint32 signalId)
{
    if (!HasWave(signalId))
        return nullptr;
    return std::move(
        TakeWaves([signalId](const WaveCfg *wave) { return wave->getSignalId() == signalId; }).front());
}

CfgObjects HiddenWaves::TakeWaves(const std::function<bool(const WaveCfg *)> &pick)
{
    return TakeChildren([&](const CfgObject *child) {
        const auto *wave = static_cast<const WaveCfg *>(child);
        const bool picked = pick(wave);
        if (picked)
            waves.remove(wave->getSignalId());
        return picked;
    });
}
