#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "applianceclient/files/vt_progress.h"

#include <QObject>

class VtRfmFileItem;

/// Brings the progress of a download from the engine's thread to that of its issuer.
class VtCmdProgressProxy : public QObject
{
    Q_OBJECT

public:
    void ProgressSlot(VtProgress progress) { emit Progress(progress); }

signals:
    void Progress(VtProgress progress);
};

/// Lists, downloads or deletes files of an appliance. Of several flags, the first one counts.
///
/// An abort doesn't wait for the commands before it.
class VtCmdFileManagement : public VtCmdVantel
{
public:
    explicit VtCmdFileManagement(ThreadType threadType) : VtCmdVantel(FileManagement, threadType) {}

    bool getGetDiskUsage() const { return getDiskUsage; }
    void setGetDiskUsage(bool value) { getDiskUsage = value; }
    /// Where the answer goes: three numbers of bytes, and the usage in percent.
    void setDiskUsageValues(qint64 *size, qint64 *used, qint64 *free, qint8 *usage)
    {
        disk = {size, used, free, usage};
    }
    /// Writes the answer there. False when one of the places isn't set.
    bool setDiskUsageValues(const qint64 &size, const qint64 &used, const qint64 &free, const qint8 &usage);

    bool getGetFiles() const { return getFiles; }
    void setGetFiles(bool value) { getFiles = value; }
    QString getSrcFolder() const { return srcFolder; }
    void setSrcFolder(const QString &value) { srcFolder = value; }
    /// Gets new items, which the issuer owns.
    QList<VtRfmFileItem *> *getFileList() const { return fileList; }
    void setFileList(QList<VtRfmFileItem *> *value) { fileList = value; }

    bool getDownloadFile() const { return downloadFile; }
    void setDownloadFile(bool value) { downloadFile = value; }
    /// The file to download or delete.
    QString getFileName() const { return fileName; }
    void setFileName(const QString &value) { fileName = value; }
    QString getDstFolder() const { return dstFolder; }
    void setDstFolder(const QString &value) { dstFolder = value; }
    bool getKeepHierarchy() const { return keepHierarchy; }
    void setKeepHierarchy(bool value) { keepHierarchy = value; }
    VtCmdProgressProxy *getProgressProxy() const { return progressProxy; }
    void setProgressProxy(VtCmdProgressProxy *value) { progressProxy = value; }

    bool getDownloadFileAbort() const { return downloadFileAbort; }
    void setDownloadFileAbort(bool value) { downloadFileAbort = value; }
    /// May stay null.
    bool *getDownloadFileAborted() const { return downloadFileAborted; }
    void setDownloadFileAborted(bool *value) { downloadFileAborted = value; }

    bool getDeleteFile() const { return deleteFile; }
    void setDeleteFile(bool value) { deleteFile = value; }

private:
    struct {
        qint64 *size = nullptr;
        qint64 *used = nullptr;
        qint64 *free = nullptr;
        qint8 *usage = nullptr;
    } disk;
    bool getDiskUsage = false;
    bool getFiles = false;
    QString srcFolder;
    QList<VtRfmFileItem *> *fileList = nullptr;
    bool downloadFile = false;
    QString fileName;
    QString dstFolder;
    bool keepHierarchy = true;
    VtCmdProgressProxy *progressProxy = nullptr;
    bool downloadFileAbort = false;
    bool *downloadFileAborted = nullptr;
    bool deleteFile = false;
};
