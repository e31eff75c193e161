#include "app/dialogs/platform_list.h"

#include "config/main_app_cfg_db.h"

#include <QComboBox>

QComboBox *PlatformList(QWidget *parent)
{
    auto *list = new QComboBox(parent);
    list->setObjectName("targetPlatform_comboBox");
    for (int platform = 0; platform < MainAppCfgDB::TargetPlatformCount; ++platform)
        list->addItem(MainAppCfgDB::TargetPlatformName(platform));
    return list;
}
