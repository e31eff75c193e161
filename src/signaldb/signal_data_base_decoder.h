#pragma once

#include "signaldb/decoder/file_index.h"
#include "signaldb/decoder/file_reader.h"
#include "signaldb/decoder/signal_value.h"
#include "signaldb/decoder/signals_db.h"
#include "signaldb/decoder/value_run.h"
#include "signaldb/format/file_info.h"
#include "signaldb/format/signal_info.h"

#include <optional>

/// The time of a block that is damaged or can't be fetched.
struct UnreadableStretch {
    quint32 signalId;
    quint64 first;
    quint64 last;
};

/// Reads one signal database: its facts, its signals and their values at every folding level.
///
/// It is used by one thread at a time.
class SignalDataBaseDecoder : public QObject
{
    Q_OBJECT

public:
    SignalDataBaseDecoder();

    /// 0 or a FileReader::Result. A local file that a crash left in the middle of a bus edit opens as it was
    /// before, and is put right where it can be written.
    int Open(const SdfFile *sdfFile);

    QString FileName() const { return fileReader.FileName(); }
    /// Whether a local file of that name isn't the one that was opened any more, or has been edited since.
    bool IsOutdated() const;
    quint32 FileHeaderLength() const { return fileReader.FileHeaderLength(); }
    const FileInfo *GetFileInfo() const { return &fileInfo; }
    /// The highest id; all ones without a signal.
    quint32 GetLastSignalId() const { return signalInfoDb.GetLastSignalId(); }
    bool ValidSignalIds(const QList<int> &ids) const;
    /// Null for an unknown id.
    SignalInfo *GetSignalInfo(quint32 signalId) const { return signalInfoDb.GetSignalInfo(signalId); }
    QList<SignalInfo *> GetSignalInfoList() const { return signalInfoDb.GetSignalInfoList(); }
    quint8 MaxFoldingLevel(quint32 signalId) const { return fileIndex.MaxFoldingLevel(signalId); }

    // One value at a time, null for none. It belongs to the decoder and changes with the next call.

    /// The value in force at the time, or the first one.
    SignalValue *FindSignalValue(const FindValueCriteria &criteria);
    /// The neighbours in time of the value shown last. Behind the end of the signal the previous one is its
    /// last value.
    SignalValue *NextSignalValue();
    SignalValue *PreviousSignalValue();

    /// The value in force at the first time and all that start after it, up to the last time, in whole runs:
    /// the way to read many, or, with a limit for the runs, to read piece by piece. The value above stays as
    /// it is.
    QList<ValueRun> GetValueRuns(quint32 signalId, quint8 foldingLevel, quint64 firstTimestamp,
                                 quint64 lastTimestamp, int mostRuns = std::numeric_limits<int>::max());

    /// Set when the last of the calls above ended at a block that can't be read, and not at the end of what
    /// was asked for. The first such block of a file is also logged.
    const std::optional<UnreadableStretch> &Unreadable() const { return unreadable; }
    /// The same for the user; empty when all could be read.
    QString ReadError() const;

    /// The index entries of the blocks in a window, in the order of time.
    QList<const FileIndexItem *> GetBlockIndex(const PreloadDataCriteria &window) const
    {
        return fileIndex.GetFileIndexItems(window);
    }

    /// What the file holds of these blocks of stored values: the way to decode many in several threads. One
    /// that can't be fetched is empty, which isn't one that can be decoded.
    std::vector<StoredBlock> ReadBlocks(quint32 signalId, const QList<const FileIndexItem *> &blocks);

    /// Fetches all blocks in these windows from the appliance in one go, so that reading their values takes
    /// no further calls. Does nothing for a local file. False when it failed.
    bool PreloadData(const QList<PreloadDataCriteria> &windows);

    /// True keeps every block that is loaded from now on; false frees memory again, at once if there is need.
    void setDisableMemoryManagement(bool disable) { signalsDb.setDisableMemoryManagement(disable); }

signals:
    void Log(const QString &text, LogMessage::Type type = LogMessage::Info, bool msgBox = false);

private:
    /// Where the value shown last lies.
    struct Cursor {
        quint32 signalId = 0;
        quint8 foldingLevel = 0;
        const FileIndexItem *item = nullptr;
        SignalsDb::Block block = nullptr; // null without a value
        quint32 entry = 0;                // the block's count after a step past its end
        std::unique_ptr<SignalValue> value = nullptr;
    };

    /// Moves the cursor to another block. False, and it stays, when there is none or it can't be read.
    bool EnterBlock(const FileIndexItem *item);
    /// Moves the cursor within its block.
    SignalValue *ShowEntry(quint32 entry);
    /// Null when the block can't be read.
    SignalsDb::Block LoadBlock(const FileIndexItem *item, quint32 signalId, quint8 foldingLevel);
    void NoteUnreadable(const FileIndexItem *item, quint32 signalId, quint8 foldingLevel);
    BlockDecoderCfg Describe(const FileIndexItem *item, quint32 signalId, quint8 foldingLevel,
                             const uchar *bytes, qint64 length) const;
    /// A block from its stored bytes, when it isn't loaded.
    SignalsDb::Block AddBlock(const FileIndexItem *item, quint32 signalId, quint8 foldingLevel,
                              const uchar *bytes, qint64 length);

    SignalInfoDb signalInfoDb;
    FileIndex fileIndex;
    FileInfo fileInfo;
    FileReader fileReader{&signalInfoDb, &fileIndex, &fileInfo};
    SignalsDb signalsDb;

    Cursor cursor;
    std::optional<UnreadableStretch> unreadable;
    bool hasLoggedUnreadable = false;
};
