#include "appliance/admin/admin_vantel_log_browser.h"

#include "appliance/admin/log_file_view.h"
#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "foundation/files/replace_file.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QComboBox>
#include <QFileDialog>
#include <QProgressDialog>
#include <QPushButton>

static const QString logFolder = QStringLiteral("HOME/../log");
static const QString mainLog = QStringLiteral("VantelManLog.html");

AdminVantelLogBrowser::AdminVantelLogBrowser(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
    : AdminPage("AdminVantelLogBrowser", tr("Log Files Browser"), send, link, parent), files(send, link),
      logFile_comboBox(Named(new QComboBox(this), "logFile_comboBox")),
      log_plainTextEdit(Named(new LogFileView(this), "log_plainTextEdit"))
{
    QHBoxLayout *row = AddRow();
    row->addWidget(logFile_comboBox, 1);
    row->addSpacing(10);
    controls = {logFile_comboBox,
                AddButton(row, this, "reload_pushButton", tr("Reload"), [this] { HandleLoadFile(); }),
                AddButton(row, this, "saveLog_pushButton", tr("Save Log File"), [this] { SaveLog(); })};
    row->addStretch(1);
    AddBody(log_plainTextEdit);
    connect(logFile_comboBox, &QComboBox::currentTextChanged, this, &AdminVantelLogBrowser::HandleLoadFile);
}

void AdminVantelLogBrowser::Refresh()
{
    FileCommands::Entries entries;
    WarnIfFailed(this, files.List(logFolder, entries), tr("Failed to list the log files."));
    QStringList names;
    for (const auto &entry : entries)
        if (entry->getFileType() == VtRfmFileItem::File && !entry->getFileName().contains('/'))
            names += entry->getFileName();
    names.sort();

    const QString wanted = logFile_comboBox->count() > 0 ? logFile_comboBox->currentText() : mainLog;
    {
        const QSignalBlocker notByTheUser(logFile_comboBox);
        logFile_comboBox->clear();
        logFile_comboBox->addItems(names);
        logFile_comboBox->setCurrentText(wanted);
    }
    if (names.contains(wanted))
        HandleLoadFile();
    else
        log_plainTextEdit->Show({});
}

void AdminVantelLogBrowser::HandleLoadFile()
{
    const QString name = logFile_comboBox->currentText();
    if (name.isEmpty() || !logFile_comboBox->isEnabled() || !isVisible())
        return;
    bool aborted = false;
    const ZemRes result = DownloadFile(name, aborted);
    QFile file(LocalFile(name));
    if (result.HasError() || aborted) {
        const QString failure = tr("Failed to load file %1.").arg(name);
        emit Log(failure, ZemLog::Info, false);
        WarnIfFailed(this, result, failure);
    } else if (file.open(QIODevice::ReadOnly | QIODevice::Text)) {
        log_plainTextEdit->Show(QString::fromUtf8(file.readAll()));
    } else {
        log_plainTextEdit->Show({});
        emit Log(tr("Failed to open file '%1'").arg(file.fileName()), ZemLog::Info, false);
    }
}

ZemRes AdminVantelLogBrowser::DownloadFile(const QString &name, bool &aborted)
{
    const auto setBusy = [this](bool busy) {
        for (QWidget *control : std::as_const(controls))
            control->setDisabled(busy);
        emit Busy(busy);
    };
    QProgressDialog progress(tr("Loading file %1...").arg(name), {}, 0, 100, this,
                             Qt::CustomizeWindowHint | Qt::WindowTitleHint);
    progress.setMinimumWidth(400);    // or its title is cut off
    progress.setMinimumDuration(300); // most logs are here sooner
    progress.setValue(0);
    connect(&files, &FileCommands::Progress, &progress,
            [&](VtProgress report) { progress.setValue(report.getProgress()); });
    const ParkedFocus parked(this);
    setBusy(true);
    const ZemRes result = files.Download(logFolder + '/' + name, LocalFile({}), false, aborted);
    setBusy(false);
    return result;
}

void AdminVantelLogBrowser::SaveLog()
{
    const QString name = logFile_comboBox->currentText();
    const QString target = QFileDialog::getSaveFileName(
        this, tr("Select FileName"), lastSaveFolder.isEmpty() ? name : lastSaveFolder + '/' + name);
    if (target.isEmpty())
        return;
    lastSaveFolder = QFileInfo(target).path();
    QFile loaded(LocalFile(name));
    if (!loaded.open(QIODevice::ReadOnly) || !ReplaceFile(target, loaded.readAll()))
        ZemMsgBox::warning(this, QString(),
                           tr("Failed to save file '%1'.\nLog file was not saved.").arg(target));
}
