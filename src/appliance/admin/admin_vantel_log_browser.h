#pragma once

#include "appliance/admin/admin_page.h"
#include "appliance/remotefiles/file_commands.h"

#include <QTemporaryDir>

class LogFileView;
class QComboBox;

/// The page that shows and saves the log files of the appliance.
class AdminVantelLogBrowser : public AdminPage
{
    Q_OBJECT

public:
    AdminVantelLogBrowser(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent = nullptr);

private:
    void Refresh() override;
    void Leave() override { files.Abort(); }
    /// The selected one.
    void HandleLoadFile();
    ZemRes DownloadFile(const QString &name, bool &aborted);
    void SaveLog();
    QString LocalFile(const QString &name) const { return downloads.filePath("log/" + name); }

    FileCommands files;
    const QTemporaryDir downloads;
    QString lastSaveFolder;
    QComboBox *logFile_comboBox;
    QList<QWidget *> controls; // disabled during a load, so that one runs at a time
    LogFileView *log_plainTextEdit;
};
