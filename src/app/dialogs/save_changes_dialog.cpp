#include "app/dialogs/save_changes_dialog.h"

#include "foundation/settings/app_persistent_settings.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/work_for.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QIcon>
#include <QLabel>

SaveChangesDialog::SaveChangesDialog(QWidget *parent)
    : QDialog(parent), saveProjectFile(new QCheckBox(tr("Save project file"), this)),
      dontAskAgain(new QCheckBox(tr("Don't ask again"), this))
{
    setWindowTitle(tr("Save Changes"));
    resize(384, 190);
    const AppPersistentSettings settings;
    saveProjectFile->setObjectName("saveProjectFile_checkBox");
    saveProjectFile->setChecked(settings.value("OnClose/SaveProject", false).toBool());
    dontAskAgain->setObjectName("dontAskAgain_checkBox");
    dontAskAgain->setChecked(!settings.value("OnClose/Confirm", true).toBool());

    auto *icon = new QLabel(this);
    icon->setPixmap(QIcon::fromTheme("dialog-information", QIcon(":/styles/information.png")).pixmap(32));

    auto *question = new QVBoxLayout;
    question->addWidget(new QLabel(tr("The project file has changed.\nWhat would you want to do?"), this));
    question->addSpacing(12);
    question->addWidget(saveProjectFile);
    question->addWidget(dontAskAgain);
    question->addStretch();

    auto *top = new QHBoxLayout;
    top->setContentsMargins(9, 9, 9, 9);
    top->setSpacing(18);
    top->addWidget(icon, 0, Qt::AlignTop);
    top->addLayout(question, 1);

    auto *page = new QVBoxLayout(this);
    page->addLayout(top);
    page->addLayout(DialogButtons(this, "ok_pushButton", tr("OK")));
}

bool SaveChangesDialog::Asks() const { return !dontAskAgain->isChecked() && WorkFor::CanAsk(); }

int SaveChangesDialog::exec() { return Asks() ? QDialog::exec() : Accepted; }

bool SaveChangesDialog::SaveProjectFile() const { return saveProjectFile->isChecked(); }

void SaveChangesDialog::accept()
{
    AppPersistentSettings settings;
    settings.setValue("OnClose/Confirm", !dontAskAgain->isChecked());
    settings.setValue("OnClose/SaveProject", saveProjectFile->isChecked());
    QDialog::accept();
}
