#pragma once

#include "applianceclient/commands/vt_cmd_files.h"
#include "applianceclient/files/vt_rfm_file_item.h"

#include <QTimer>

/// Lists, downloads and deletes the files of an appliance, for the GUI thread. The calls return when the
/// engine is through, which has then reported what failed.
class FileCommands : public QObject
{
    Q_OBJECT

public:
    using Entries = std::vector<std::unique_ptr<VtRfmFileItem>>;

    FileCommands(const VtCmdEmit &send, VtCfgLink *link);

    /// In the order of the appliance.
    ZemRes List(const QString &folder, Entries &entries);
    ZemRes Delete(const QString &path);

    /// Takes user input while it waits. Without an error the file is there, unless aborted is set: Abort has
    /// ended it.
    ZemRes Download(const QString &path, const QString &folder, bool keepHierarchy, bool &aborted);
    /// Ends the download that runs, if any.
    void Abort();

signals:
    void Progress(VtProgress progress);

private:
    void SendAbort();

    const VtCmdEmit send;
    VtCfgLink *const link;
    bool downloading = false;
    QTimer abortAgain;  // an abort may overtake its download, or meet one that hangs
    HandOver abortSent; // done while none is under way
};
