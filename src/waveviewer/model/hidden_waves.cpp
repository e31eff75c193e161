#include "waveviewer/model/hidden_waves.h"

void HiddenWaves::AddWave(std::unique_ptr<CfgObject> wave)
{
    const quint32 signalId = static_cast<WaveCfg *>(wave.get())->getSignalId();
    TakeWave(signalId);
    signalIds.insert(signalId);
    wave->setSelected(false);
    wave->setExpanded(false);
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
            signalIds.remove(wave->getSignalId());
        return picked;
    });
}
