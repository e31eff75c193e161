#include "waveviewer/settings/settings_export_import.h"

#include "foundation/widgets/delete_when_closed.h"
#include "waveviewer/actions/user_action.h"
#include "waveviewer/settings/settings_export_import_dialog.h"

void SettingsExportImport::Cancel()
{
    if (!dialog)
        return;
    dialog->disconnect(this); // without what follows when the user closes it
    dialog->reject();
}

void SettingsExportImport::Open(QDialog *next)
{
    dialog = next;
    DeleteWhenClosed(dialog);
    dialog->open();
}

QFileDialog *SettingsExportImport::OpenFileDialog(QFileDialog::AcceptMode mode, const QString &fileName)
{
    auto *files = new QFileDialog(window, tr("Select Settings File"), QFileInfo(fileName).path(),
                                  tr("Settings File (*.sef);;All files (*.*)"));
    files->setAcceptMode(mode);
    files->setFileMode(mode == QFileDialog::AcceptOpen ? QFileDialog::ExistingFile : QFileDialog::AnyFile);
    files->setDefaultSuffix("sef");
    files->selectFile(fileName);
    Open(files);
    return files;
}

void SettingsExportImport::Export()
{
    auto *choice = new SettingsExportImportDialog(window);
    connect(choice, &QDialog::accepted, this, [this, choice] {
        ExportTo(KorvanPersistentSettings::GetInstance()->getExportImportFileName(), choice->getChosen(),
                 choice->getNote());
    });
    Open(choice);
}

void SettingsExportImport::ExportTo(const QString &proposal, const ArchivedSettings &chosen,
                                    const QString &note)
{
    QFileDialog *files = OpenFileDialog(QFileDialog::AcceptSave, proposal);
    connect(files, &QFileDialog::fileSelected, this, [=, this](QString fileName) {
        if (QFileInfo(fileName).suffix() != "sef") {
            fileName += ".sef";
            if (QFile::exists(fileName)) // the user hasn't agreed to replace this one
                return ExportTo(fileName, chosen, note);
        }
        KorvanPersistentSettings::GetInstance()->setExportImportFileName(fileName);
        useDatabase([=, this] { WriteSettingsArchive(fileName, chosen, note, wavesCfg); });
    });
}

void SettingsExportImport::Import()
{
    KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    QFileDialog *files = OpenFileDialog(QFileDialog::AcceptOpen, settings->getExportImportFileName());
    connect(files, &QFileDialog::fileSelected, this, [this, settings](const QString &fileName) {
        settings->setExportImportFileName(fileName);
        const auto archive = std::make_shared<SettingsArchive>(fileName, wavesCfg);
        ImportFrom(archive->IsReadable() ? archive : nullptr);
    });
    connect(files, &QDialog::rejected, this, [this] { ImportFrom(nullptr); });
}

void SettingsExportImport::ImportFrom(const std::shared_ptr<SettingsArchive> &archive)
{
    auto *choice = new SettingsExportImportDialog(archive.get(), window);
    connect(choice, &QDialog::finished, this, [this, choice, archive](int answer) {
        if (answer == SettingsExportImportDialog::Reset)
            emit UserActionEvent(
                new UserAction(UserAction::FromWindow, UserAction::ResetSettings, UserAction::GuiThread));
        if (answer != SettingsExportImportDialog::Chosen)
            return;
        useDatabase([this, archive, chosen = choice->getChosen()] {
            const DisplaySettings before = DisplaySettings::Current();
            archive->Import(chosen);
            emit Imported(before, archive->getWaveConfigurationChanged());
        });
    });
    Open(choice);
}
