#pragma once

#include "file_index.h"
#include "file_info.h"
#include "file_reader.h"
#include "signal_info.h"
#include "signal_value.h"
#include "signals_db.h"
#include "value_run.h"

/// Reads one signal database: its facts, its signals and their values at every folding level.
///
/// It is used by one thread at a time.
class SignalDataBaseDecoder : public QObject
{
    Q_OBJECT

public:
    SignalDataBaseDecoder();

    /// 0 or a FileReader::Result. A local file that a crash left in the middle of a bus edit is put right
    /// first.
    int Open(const SdfFile *sdfFile);

    QString FileName() const { return fileReader.FileName(); }
    quint32 FileHeaderLength() const { return fileReader.FileHeaderLength(); }
    const FileInfo *GetFileInfo() const { return &fileInfo; }
    /// The highest id; all ones without a signal.
    quint32 GetLastSignalId() const { return signalInfoDb.GetLastSignalId(); }
    bool ValidSignalIds(const QList<int> &ids) const;
    /// Null for an unknown id.
    SignalInfo *GetSignalInfo(quint32 signalId) const { return signalInfoDb.GetSignalInfo(signalId); }
    QList<SignalInfo *> GetSignalInfoList() const { return signalInfoDb.GetSignalInfoList(); }
    quint8 MaxFoldingLevel(quint32 signalId) const { return fileIndex.MaxFoldingLevel(signalId); }

    // One value at a time, null for none. Every signal has one value object for each level. It belongs to the
    // decoder and shows a value until the next call for this signal and level.

    /// The value in force at the time, or the first one.
    SignalValue *FindSignalValue(const FindValueCirteria &criteria);
    /// Back to where the last walk over this signal and level stopped, with the value read last.
    SignalValue *SwitchSignal(const FindValueCirteria &criteria);
    SignalValue *CurrentSignalValue() const { return currentValue; }
    /// The neighbour in time, unless it lies beyond the limit. Such a value is still the next one afterwards.
    SignalValue *NextSignalValue(qint64 limit = -1);
    SignalValue *PreviousSignalValue(qint64 limit = -1);

    /// The value in force at the first time and all that start after it, up to the last time, in whole runs:
    /// the way to read many, or, with a limit for the runs, to read piece by piece. The walks above stay
    /// where they are.
    QList<ValueRun> GetValueRuns(quint32 signalId, quint8 foldingLevel, quint64 firstTimestamp,
                                 quint64 lastTimestamp, int mostRuns = std::numeric_limits<int>::max());

    // Reading ahead: list the blocks, drop those that are loaded, read the others, add and decode them.
    void GetBlockIndex(PreloadDataCriteria *criteria) const;
    bool HasBlock(quint32 signalId, quint32 foldingLevel, quint64 timestamp) const;
    /// Reads the items of one request. On failure its buffers are empty.
    bool GetFileData(PreloadDataCriteria *criteria);
    /// The same for many requests, which takes one call to the appliance.
    bool GetFileData(const QList<PreloadDataCriteria *> &criteria);
    /// With delayed decoding the block is of use only after DecodedBlock::Decode(). False for an unknown
    /// signal.
    bool AddBlock(const FileIndexItem *item, const QByteArray &buffer, quint32 signalId, quint8 foldingLevel,
                  QList<DecodedBlock *> *newBlocks = nullptr, bool delayedDecoding = false);

    /// True keeps every block that is loaded from now on; false frees memory again, at once if there is need.
    void setDisableMemoryManagement(bool disable) { signalsDb.setDisableMemoryManagement(disable); }

signals:
    void Log(const QString &text, LogMessage::Type type = LogMessage::Info, bool msgBox = false);

private:
    /// Where the walk over one signal at one level stands.
    struct Cursor {
        quint32 signalId;
        quint8 foldingLevel;
        std::unique_ptr<SignalValue> value;
        const FileIndexItem *item = nullptr; // null until a value was found
        std::shared_ptr<const DecodedBlockMemory> memory = nullptr;
        quint32 entry = 0; // the block's count after a step past its end
    };

    Cursor *GetCursor(quint32 signalId, quint8 foldingLevel);
    /// Moves the cursor to an entry that exists and shows it.
    SignalValue *MoveTo(Cursor &cursor, const FileIndexItem *item,
                        const std::shared_ptr<const DecodedBlockMemory> &memory, quint32 entry);
    /// Null when the block can't be read.
    std::shared_ptr<const DecodedBlockMemory> LoadBlock(const FileIndexItem *item, quint32 signalId,
                                                        quint8 foldingLevel);

    SignalInfoDb signalInfoDb;
    FileIndex fileIndex;
    FileInfo fileInfo;
    FileReader fileReader{&signalInfoDb, &fileIndex, &fileInfo};
    SignalsDb signalsDb;

    std::unordered_map<quint64, Cursor> cursors; // by signal and level
    Cursor *current = nullptr;
    SignalValue *currentValue = nullptr;
};
