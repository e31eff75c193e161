#include "waveviewer/settings/display_settings.h"

#include "waveviewer/model/waves_cfg.h"

#include <algorithm>

DisplaySettings DisplaySettings::Current()
{
    const KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    return {settings->getColorPreset(), settings->getBackGroundColor(),
            settings->getDefaultFont(), settings->getDefaultWaveHeight(),
            settings->getWaveSpacing(), settings->getDefaultWaveColor()};
}

void ApplyNewSettings(WavesCfg *wavesCfg, const DisplaySettings &before)
{
    const DisplaySettings now = DisplaySettings::Current();
    const auto apply = [&](CfgObject *row) {
        const qint64 height = qint64(row->getHeight()) + now.waveSpacing - before.waveSpacing;
        row->setHeight(row->getHeight() == before.waveHeight ? now.waveHeight
                                                             : quint32(std::max<qint64>(height, 0)));
        row->setNameStringWidth(0); // measured anew in the current font
        if (auto *wave = AsWave(row); wave && wave->getWaveColor() == before.waveColor)
            wave->setWaveColor(now.waveColor);
    };
    {
        const QMutexLocker lock(&wavesCfg->getObjectsMutex());
        ForEachRow(*wavesCfg, true, apply);
        ForEachRow(*wavesCfg->getHiddenWaves(), true, apply);
    }
    wavesCfg->StoreCfg(false);
}
