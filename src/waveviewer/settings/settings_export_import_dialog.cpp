#include "waveviewer/settings/settings_export_import_dialog.h"

#include "foundation/widgets/notes_edit.h"
#include "waveviewer/model/korvan_persistent_settings.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>

SettingsExportImportDialog::SettingsExportImportDialog(QWidget *parent) : QDialog(parent)
{
    MakeForm(tr("Export"), {true, true, true});
    reset->hide();
}

SettingsExportImportDialog::SettingsExportImportDialog(const SettingsArchive *archive, QWidget *parent)
    : QDialog(parent)
{
    MakeForm(tr("Import"), archive ? archive->Content() : ArchivedSettings());
    note->setReadOnly(true);
    if (archive)
        note->setPlainText(archive->Note());
    for (QWidget *widget : {global->parentWidget(), note->parentWidget(), static_cast<QWidget *>(action)})
        widget->setEnabled(archive);
    if (!archive)
        cancel->setFocus(); // not the reset: it can't be undone
}

void SettingsExportImportDialog::MakeForm(const QString &verb, const ArchivedSettings &offered)
{
    setObjectName("SettingsExportImportDialog");
    setWindowTitle(tr("%1 Settings").arg(verb));
    setWindowIcon(QIcon(":/images/KorvanIcon.ico"));
    resize(350, 306);

    auto *settingsGroup = new QGroupBox(tr("Settings"), this);
    auto *settingsLayout = new QVBoxLayout(settingsGroup);
    // The choice is remembered from one archive to the next.
    KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    const auto choice = [&](const char *name, const QString &text, bool offered, bool chosen,
                            void (KorvanPersistentSettings::*remember)(bool)) {
        auto *box = new QCheckBox(text, settingsGroup);
        box->setObjectName(name);
        box->setEnabled(offered);
        box->setChecked(chosen);
        connect(box, &QCheckBox::clicked, this, [=](bool on) { (settings->*remember)(on); });
        settingsLayout->addWidget(box);
        return box;
    };
    global = choice("globalSetting_checkBox", tr("Global settings"), offered.global,
                    settings->getExportImportGlobal(), &KorvanPersistentSettings::setExportImportGlobal);
    wavesConfiguration =
        choice("wavesConfiguration_checkBox", tr("Waves configuration"), offered.wavesConfiguration,
               settings->getExportImportWaveCfg(), &KorvanPersistentSettings::setExportImportWaveCfg);
    shortcuts =
        choice("shortcuts_checkBox", tr("Keyboard Shortcuts"), offered.shortcuts,
               settings->getExportImportShortcuts(), &KorvanPersistentSettings::setExportImportShortcuts);

    auto *noteGroup = new QGroupBox(tr("Note"), this);
    note = new NotesEdit(noteGroup);
    note->setObjectName("note_textEdit");
    (new QVBoxLayout(noteGroup))->addWidget(note);

    auto *buttons = new QHBoxLayout;
    const auto button = [&](const char *name, const QString &text, int answer) {
        auto *button = new QPushButton(text, this);
        button->setObjectName(name);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [this, answer] { done(answer); });
        buttons->addWidget(button);
        return button;
    };
    reset = button("resetSettings_pushButton", tr("Reset Settings"), Reset);
    buttons->addStretch();
    cancel = button("cancel_pushButton", tr("Cancel"), Cancel);
    action = button("action_pushButton", verb, Chosen);
    action->setDefault(true);

    auto *page = new QVBoxLayout(this);
    page->addWidget(settingsGroup);
    page->addWidget(noteGroup);
    page->addLayout(buttons);
}

ArchivedSettings SettingsExportImportDialog::getChosen() const
{
    const auto chosen = [](const QCheckBox *box) { return box->isEnabled() && box->isChecked(); };
    return {chosen(global), chosen(wavesConfiguration), chosen(shortcuts)};
}

QString SettingsExportImportDialog::getNote() const { return note->toPlainText(); }
