#pragma once

#include "waveviewer/settings/display_settings.h"
#include "waveviewer/settings/settings_archive.h"

#include <functional>
#include <QFileDialog>
#include <QPointer>

class UserAction;

/// Leads the user through the export of settings to an archive, and the import from one. It returns at once;
/// the dialogs follow one another.
class SettingsExportImport : public QObject
{
    Q_OBJECT

public:
    /// Runs work on the open database and its rows: in the GUI thread, when nobody changes them.
    using UseDatabase = std::function<void(const std::function<void()> &work)>;

    /// The configuration is borrowed, the window is the parent of the dialogs.
    SettingsExportImport(WavesCfg *wavesCfg, QWidget *window, const UseDatabase &useDatabase)
        : wavesCfg(wavesCfg), window(window), useDatabase(useDatabase)
    {
    }

    void Export();
    void Import();
    /// Closes the dialog that is open.
    void Cancel();

signals:
    /// The settings may be others than before; so is the waves configuration file when the flag is set.
    void Imported(const DisplaySettings &before, bool wavesConfiguration);
    /// The user asked for a reset in place of an import.
    void UserActionEvent(UserAction *action);

private:
    void Open(QDialog *next);
    QFileDialog *OpenFileDialog(QFileDialog::AcceptMode mode, const QString &fileName);
    void ExportTo(const QString &proposal, const ArchivedSettings &chosen, const QString &note);
    /// Null without an archive that can be read.
    void ImportFrom(const std::shared_ptr<SettingsArchive> &archive);

    WavesCfg *wavesCfg;
    QWidget *window;
    const UseDatabase useDatabase;
    QPointer<QDialog> dialog; // the one that is open
};
