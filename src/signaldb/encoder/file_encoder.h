#pragma once

#include "signaldb/format/file_index_record.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <QFile>
#include <QMultiHash>
#include <vector>

class FileInfo;
class RuvirCaptureInfo;
class SdfEditLock;
class SignalDataBaseCloseActions;
class SignalDefinition;
class SignalDefinitions;

/// Writes a signal database, or appends signals to one.
///
/// The first failed write ends the writing. A new file then never gets its header, so that no reader takes it
/// for a capture; a file that was appended to becomes again what it was.
class FileEncoder
{
public:
    FileEncoder();
    ~FileEncoder(); // without Close() as after a failure

    void setSignalDefinitions(const SignalDefinitions *definitions);
    void SetFileInfo(const FileInfo *info) { fileInfo = info; }
    void SetCaptureInfo(const RuvirCaptureInfo *info) { captureInfo = info; }
    void setFilePath(const QString &path) { file.setFileName(path); }

    /// 0 or -1. Without append a new file takes the place of an existing one.
    int Open(bool append);

    /// Appends a block and notes where it lies; 0, or -1 after any failure. May be called from several
    /// threads at once.
    int AppendSignals(AppendSignalsInfo &block);
    bool HasFailed() const { return hasFailed; }

    /// Writes the closing records; 0, or -1 when anything failed since Open().
    int Close(const SignalDataBaseCloseActions &actions);

    /// Ends the writing as a failure does.
    void Abandon();

private:
    bool OpenNew();
    bool OpenForAppending();
    bool Write(const std::vector<uchar> &bytes, qint64 offset);
    bool WriteClosingRecords(const SignalDataBaseCloseActions &actions);
    bool WriteAt(qint64 offset, const QByteArray &bytes);
    bool CloseFile();

    QFile file;
    std::atomic<bool> hasFailed = false;

    std::mutex mutex;            // guards what follows while blocks come in
    qint64 end = 0;              // where the next block goes
    std::vector<uchar> gathered; // the last blocks, not written yet
    EncoderFileIndex fileIndex;
    QMultiHash<int, const SignalDefinition *> sharing; // by the id of the signal whose blocks they share
    const FileInfo *fileInfo = nullptr;
    const RuvirCaptureInfo *captureInfo = nullptr;

    // While signals are appended to a file: what it was before.
    std::unique_ptr<SdfEditLock> editLock;
    QByteArray oldHeader;
    qint64 oldSize = 0;
};
