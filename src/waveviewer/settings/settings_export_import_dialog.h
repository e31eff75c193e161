#pragma once

#include "waveviewer/settings/settings_archive.h"

#include <QDialog>

class QCheckBox;
class QPlainTextEdit;
class QPushButton;

/// Asks which settings go into an archive or are taken out of it, and shows the note that goes with them.
class SettingsExportImportDialog : public QDialog
{
    Q_OBJECT

public:
    /// The answers of exec().
    enum Answer { Cancel = Rejected, Chosen = Accepted, Reset };

    /// For an export: anything can be chosen.
    explicit SettingsExportImportDialog(QWidget *parent);
    /// For an import of what the archive holds. Without an archive only a reset can be chosen.
    SettingsExportImportDialog(const SettingsArchive *archive, QWidget *parent);

    ArchivedSettings getChosen() const;
    QString getNote() const;

private:
    void MakeForm(const QString &verb, const ArchivedSettings &offered);

    QCheckBox *global;
    QCheckBox *wavesConfiguration;
    QCheckBox *shortcuts;
    QPlainTextEdit *note;
    QPushButton *reset;
    QPushButton *cancel;
    QPushButton *action;
};
