#include "app/dialogs/select_target_platform_dialog.h"

#include "app/dialogs/platform_list.h"
#include "config/main_app_cfg_db.h"
#include "foundation/widgets/dialog_buttons.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>

SelectTargetPlatformDialog::SelectTargetPlatformDialog(MainAppCfgDB *cfg, QWidget *parent)
    : QDialog(parent), cfg(cfg), targetPlatform(PlatformList(this))
{
    setWindowTitle(tr("Select Target Platform"));
    setMinimumWidth(400);

    auto *form = new QFormLayout;
    form->addRow(tr("Target platform"), targetPlatform);
    if (cfg->TargetPlatform() == MainAppCfgDB::Undefined) {
        targetPlatform->setCurrentIndex(MainAppCfgDB::Vantel);
        auto *warning = new QLabel(tr("The target platform is currently not defined.\n"
                                      "The 'Vantel' platform was selected by default."),
                                   this);
        warning->setObjectName("warning_label");
        form->addRow(warning);
    } else {
        targetPlatform->setCurrentIndex(cfg->TargetPlatform());
    }

    auto *page = new QVBoxLayout(this);
    page->addLayout(form);
    page->addSpacing(12);
    page->addStretch();
    page->addLayout(DialogButtons(this, "apply_pushButton", tr("Apply")));
}

void SelectTargetPlatformDialog::accept()
{
    cfg->SetTargetPlatform(MainAppCfgDB::TargetPlatforms(targetPlatform->currentIndex()));
    QDialog::accept();
}
