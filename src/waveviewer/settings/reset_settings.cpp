#include "waveviewer/settings/reset_settings.h"

#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/waves_cfg.h"

bool MayResetSettings(QWidget *parent)
{
    return ZemMsgBox::question(parent, WavesCfg::tr("Reset Settings"),
                               WavesCfg::tr("This also resets the layout of the open waves: their names, "
                                            "order, groups, colors and zoom.\nAre you sure?"),
                               QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
}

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
