#pragma once

#include "signaldb/encoder/encoder_memory.h"
#include "signaldb/format/file_index_record.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <QFile>
#include <QMultiHash>
#include <vector>

class EncodedBlock;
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
    int AppendSignals(AppendSignalsInfo &info, const EncodedBlock &block);
    /// Names a block that is in the file already for another folding level, too.
    void NameBlock(const AppendSignalsInfo &info);

    /// Puts all blocks so far into the file, from where they can then be read.
    bool WriteGathered();
    /// May be called from several threads at once.
    bool Read(quint64 offset, uchar *to, size_t length);

    bool HasFailed() const { return hasFailed; }
    /// What the system says of the first failure.
    QString FailureReason() const;

    /// Writes the closing records; 0, or -1 when anything failed since Open().
    int Close(const SignalDataBaseCloseActions &actions);

    /// Ends the writing as a failure does.
    void Abandon();

private:
    /// Blocks that follow each other in the file and are written at once.
    struct Gathered {
        EncoderBuffer<uchar> bytes;
        size_t capacity = 0;
        size_t length = 0;
        qint64 offset = 0;
    };

    bool OpenNew();
    bool OpenForAppending();
    Gathered NewGathered(size_t length);
    void AddToIndex(const AppendSignalsInfo &info);
    bool Write(const void *bytes, size_t length, qint64 offset);
    bool Fail(const QString &reason); // gives false
    bool WriteClosingRecords(const SignalDataBaseCloseActions &actions);
    bool WriteAt(qint64 offset, const QByteArray &bytes);
    bool CloseFile();

    QFile file;
    QString laterName; // that a new file gets when it is complete
    std::atomic<bool> hasFailed = false;
    mutable std::mutex reasonMutex;
    QString failureReason;

    std::mutex mutex;            // guards what follows while blocks come in
    qint64 end = 0;              // where the next block goes
    Gathered gathered;           // the last blocks
    std::vector<Gathered> spare; // whose memory serves again
    EncoderFileIndex fileIndex;
    QMultiHash<int, const SignalDefinition *> sharing; // by the id of the signal whose blocks they share
    const FileInfo *fileInfo = nullptr;
    const RuvirCaptureInfo *captureInfo = nullptr;

    // While signals are appended to a file: what it was before.
    std::unique_ptr<SdfEditLock> editLock;
    QByteArray oldHeader;
    qint64 oldSize = 0;
    timespec oldTime = {};
};
