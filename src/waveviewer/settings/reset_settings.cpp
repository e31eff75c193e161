#include "reset_settings.h"

#include "korvan_persistent_settings.h"
#include "waves_cfg.h"
#include "zem_file.h"

void ResetSettings(WavesCfg *wavesCfg)
{
    KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    const QString lastFile = settings->getSdfFile();
    settings->clear();
    settings->setSdfFile(lastFile);
    settings->ApplySettings();

    wavesCfg->DropPendingStore();
    if (const std::unique_ptr<ZemFile> file = wavesCfg->GetCfgZemFile())
        file->remove();
}
