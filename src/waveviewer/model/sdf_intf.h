#pragma once

#include "capturetypes/vantel_intf.h"
#include "signaldb/decoder/preload_data_criteria.h"
#include "signaldb/sdf_file.h"
#include "signaldb/signal_data_base_decoder.h"
#include "waveviewer/model/cfg_file.h"

#include <optional>
#include <QRecursiveMutex>

/// The viewer's handle on one signal database, local or on the appliance.
///
/// The facts of the capture and the names of its files may be asked for in any thread at any time. Whoever
/// reads values holds the handle by an SdfAccess. What it hands out belongs to the open database: nobody may
/// use it while the database is closed or changed.
class SdfIntf : public QObject
{
    Q_OBJECT

public:
    using Percent = VantelIntf::Percent;

    SdfIntf();
    ~SdfIntf() override;

    /// Opens another database. 0 or the decoder's result; then no database is open, but the source stays.
    int SetSource(std::unique_ptr<SdfFile> file);
    /// The same database anew, such as after a bus edit.
    int ReloadSource();
    /// The database opened last, or null.
    const SdfFile *Source() const { return source.get(); }
    void Close();
    bool IsInitialised() const { return Get(facts).has_value(); }

    /// The open database's; empty without one.
    QString GetFileName() const { return Get(fileName); }
    /// Where the open database has its waves configuration; nothing without an open database.
    std::optional<CfgFile> GetCfgFile() const { return Get(cfgFile); }
    /// Tells the debug core and the data group that the open database was captured from, and with them its
    /// bits. Empty for other waves.
    QString Captor() const { return Get(captor); }
    /// False for a signal that a bus edit made.
    static bool IsCaptured(const SignalInfo &signal);
    /// The signal's name. Only a swapped bus, which has that of its source, gets another: count[7..0] becomes
    /// count[0..7].
    static QString OwnName(const SignalInfo &signal);

    // Facts of the capture; 0 or empty without an open database. Times are sample numbers over the whole
    // database, in which the captures lie one after the other.
    quint64 GetNrOfSamples() const;
    quint64 GetNrOfCaptures() const;
    quint64 GetNrOfSamplesPerCaptures() const;
    QString GetTimingUnit() const;
    /// Inside each capture.
    quint64 GetTriggerPosition() const;
    /// In hertz.
    quint64 GetSamplingFrequency() const;
    /// The last trigger before this sample, or the first one after it; -1 for none and for a single capture.
    qint64 PreviousTriggerPosition(quint64 sample) const;
    qint64 NextTriggerPosition(quint64 sample) const;

    // The signals of the open database.
    bool HasSignals(const QList<int> &ids) const;
    /// Null for an unknown id.
    const SignalInfo *GetSignalInfo(quint32 signalId) const;
    QList<SignalInfo *> GetSignalInfoList() const;
    quint8 MaxFoldingLevel(quint32 signalId) const { return decoder->MaxFoldingLevel(signalId); }

    /// The value in force at the first sample and all up to the last, in at most so many runs.
    QList<ValueRun> GetValueRuns(quint32 signalId, quint8 foldingLevel, quint64 firstSample,
                                 quint64 lastSample, int mostRuns = std::numeric_limits<int>::max())
    {
        return decoder->GetValueRuns(signalId, foldingLevel, firstSample, lastSample, mostRuns);
    }
    /// The stored value in force at the sample with some of those before it: the way to read backwards. At
    /// most one run.
    QList<ValueRun> GetValuesUpTo(quint32 signalId, quint64 sample);
    /// Whether the last of these two ended at a block that can't be read, and the same for the user.
    std::optional<UnreadableStretch> Unreadable() const { return decoder->Unreadable(); }
    QString ReadError() const { return decoder->ReadError(); }
    /// The blocks in a window, and what is stored of some of them: the way to look through all values.
    QList<const FileIndexItem *> GetBlockIndex(const PreloadDataCriteria &window) const
    {
        return decoder->GetBlockIndex(window);
    }
    std::vector<StoredBlock> ReadBlocks(quint32 signalId, const QList<const FileIndexItem *> &blocks)
    {
        return decoder->ReadBlocks(signalId, blocks);
    }
    /// Fetches all blocks in these windows from the appliance in one go, so that reading them takes no
    /// further calls.
    bool PreloadData(const QList<PreloadDataCriteria> &windows) { return decoder->PreloadData(windows); }

    // Bus edits write new signals into the database, unless it has them. 0 or an error code. An id of 0 and
    // an empty list are filled with the ids of the result; ids given are the ones wanted. After an edit
    // that was written the source must be reloaded. Progress and written may be null.

    /// The first source is bit 0.
    int CreateBus(const QList<int> &sourceIds, int &busId, const QString &busName, Percent *progress,
                  bool *written);
    int ExpandBus(int busId, QList<int> &bitIds, Percent *progress, bool *written);
    /// Of a bus that is a swapped copy itself, the result is the bus that it was made from.
    int SwapBus(int busId, int &swappedId, Percent *progress, bool *written);
    /// Why the last edit failed; empty when nobody knows.
    QString EditProblem() const { return editProblem; }

signals:
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false);

private:
    friend class SdfAccess;

    int Open();
    void NameSwappedBits();
    template <typename T>
    T Get(const T &member) const
    {
        const QMutexLocker lock(&factsLock);
        return member;
    }
    FileInfo Facts() const { return Get(facts).value_or(FileInfo()); }
    void SetFacts(const std::optional<FileInfo> &newFacts, const QString &newFileName,
                  const std::optional<CfgFile> &newCfgFile, const QString &newCaptor);

    // Whether the database has the result already. An unset id or list is filled with it.
    bool HasBus(const QList<int> &sourceIds, int &busId) const;
    bool HasChildren(int busId, QList<int> &bitIds) const;
    bool HasSwappedBus(int busId, int &swappedId) const;
    /// Of a local database; empty when nobody knows.
    QString WhyNotEdited() const;
    template <typename Local, typename Remote>
    int Edit(bool *written, const Local &local, const Remote &remote);

    QRecursiveMutex access;
    std::unique_ptr<SdfFile> source;
    std::unique_ptr<SignalDataBaseDecoder> decoder;
    std::shared_ptr<QFile> heldCapture; // the open one, which no window removes
    QString editProblem;

    mutable QMutex factsLock;
    // Of the open database.
    std::optional<FileInfo> facts;
    QString fileName;
    std::optional<CfgFile> cfgFile;
    QString captor;
};

/// Holds the handle from its making to its end; a thread may hold it several times. With keepBlocks no
/// decoded block is freed meanwhile.
class SdfAccess
{
public:
    explicit SdfAccess(SdfIntf *sdfIntf, bool keepBlocks = false);
    ~SdfAccess();
    /// False while another thread holds it, perhaps for long.
    static bool IsFree(SdfIntf *sdfIntf);
    Q_DISABLE_COPY_MOVE(SdfAccess)

private:
    SdfIntf *sdfIntf;
    bool keepBlocks;
};
