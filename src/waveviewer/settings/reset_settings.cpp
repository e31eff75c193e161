#include "waveviewer/settings/reset_settings.h"

#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/waves_cfg.h"

void ResetSettings(WavesCfg *wavesCfg)
{
    KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    const QString lastFile = settings->getSdfFile();
    settings->clear();
    settings->setSdfFile(lastFile);
    settings->ApplySettings();

    wavesCfg->WaitStoreCfgIdle();
    wavesCfg->SetCfgFileAside(WavesCfg::tr("is reset"));
    wavesCfg->DropPendingStore();
}
