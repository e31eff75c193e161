#pragma once

#include "waveviewer/model/cfg_find.h"
#include "waveviewer/model/hidden_waves.h"
#include "waveviewer/model/sdf_action_tree.h"
#include "waveviewer/model/waves_cfg_write_cache.h"

/// What the viewer shows of one signal database, and how: the root of the rows, the waves taken out of
/// view, and a few settings. It is kept in a file beside the database.
///
/// Lists of rows may be asked for in any thread. Rows that leave the configuration stay alive until
/// DropRetired(), so a list that is a moment old does no harm.
class WavesCfg : public QObject, public CfgObject
{
    Q_OBJECT

public:
    /// The handle is borrowed.
    explicit WavesCfg(SdfIntf *sdfIntf);
    /// Writes what is pending.
    ~WavesCfg() override;

    SdfIntf *getSdfIntf() const { return sdfIntf; }
    SdfActionTree *getSdfActionTree() { return &actionTree; }
    HiddenWaves *getHiddenWaves() { return &hiddenWaves; }
    CfgFind *getCfgFind() { return &cfgFind; }

    /// Empties the configuration, the file stays. With clearActions also the record of bus edits.
    void Clear(bool clearActions);
    /// A fresh configuration that shows every signal of the database. A configuration file that is still
    /// there is set aside, since the next change would replace it.
    void UpdateFromSdf(const QString &reason = tr("can't be read"));
    /// Adds rows for the signals that are neither shown nor hidden. True when there were any.
    bool AddSdfSignals();

    // The rows.

    /// Whoever changes the tree holds it, and ends with UpdateObjects().
    QRecursiveMutex &getObjectsMutex() const { return objectsMutex; }
    /// All rows from top to bottom, without those inside folded ones.
    QList<CfgObject *> Objects() const;
    /// To be called when rows came, went, moved, folded or unfolded.
    void UpdateObjects();
    /// Gives every row the pixels above it.
    void UpdateVerticalOffsets();
    /// Measures names that weren't measured yet.
    void UpdateObjectWidths();
    /// One of Objects() by its id, or null.
    CfgObject *Object(quint32 objectId) const;
    /// All waves, also those inside folded rows, from top to bottom.
    QList<WaveCfg *> AllWaves() const;

    QList<CfgObject *> SelectedObjects() const;
    QList<WaveCfg *> SelectedWaves() const;
    /// Those scrolled into view, as the display told last.
    QList<CfgObject *> VisibleObjects() const;
    QList<WaveCfg *> VisibleWaves() const;
    void SetVisibleObjects(const QList<CfgObject *> &objects);

    /// Keeps rows that left the configuration until the display has forgotten them.
    void Retire(CfgObjects rows);
    /// To be called when the display has taken over the rows of now.
    void DropRetired();

    // The file.

    /// What the file is to hold now.
    WavesCfgContent Content() const;
    /// Has the configuration written soon, or at once with waitDone. Does nothing until the rows
    /// are those of the open database: while it is being opened, its file is still to be read.
    void StoreCfg(bool waitDone);
    /// Writes what is pending. To be called before somebody else reads or replaces the file.
    void WaitStoreCfgIdle();
    /// Forgets what is pending, because the file has been replaced. Nothing is stored until it is read.
    void DropPendingStore();
    /// Gives the file another name, because the rows will hold less than it does. A warning tells the name
    /// and the reason, which follows "The layout of the waves".
    void SetCfgFileAside(const QString &reason);
    bool HasCfgFile();
    /// Null without an open database.
    std::unique_ptr<ZemFile> GetCfgZemFile();
    /// Takes over the file's content, for the signals of the open database. -1 when there is none, or no wave
    /// in it. Says whether it was made for the bits of another capture.
    int ReadCfg(bool *isOfOthers = nullptr);

    // Settings, in any thread.
    /// Whether the marker jumps to transitions.
    bool getSnapTransition() const { return Get(snapTransition); }
    void setSnapTransition(bool value) { Set(snapTransition, value); }
    /// Names without their hierarchy.
    bool getShortSignalNames() const { return Get(shortSignalNames); }
    void setShortSignalNames(bool value) { Set(shortSignalNames, value); }
    /// The range last shown; 0 and 0 when none was.
    quint64 getFirstSample() const { return Get(firstSample); }
    void setFirstSample(quint64 value) { Set(firstSample, value); }
    quint64 getLastSample() const { return Get(lastSample); }
    void setLastSample(quint64 value) { Set(lastSample, value); }
    /// The time unit of the database, and the one that the user reads.
    QString getSdfUnit() const { return Get(sdfUnit); }
    QString getViewerUnit() const { return Get(viewerUnit); }
    void setViewerUnit(const QString &value) { Set(viewerUnit, value); }

signals:
    /// Asks for the progress dialog of bus edits, or for its end.
    void ShowProgressBusDialog(const QString &text, bool show);

private:
    template <typename T>
    T Get(const T &member) const
    {
        const QMutexLocker lock(&objectsMutex);
        return member;
    }
    template <typename T>
    void Set(T &member, const T &value)
    {
        const QMutexLocker lock(&objectsMutex);
        member = value;
    }
    void TakeFactsFromSdf();
    /// To be called when the rows are those of the document in the file, or when there is no file any more.
    /// Without store the file is left alone from now on.
    void FollowFile(bool store, const QByteArray &document = {});
    CfgFile::Log LogReceiver();

    SdfIntf *sdfIntf;
    SdfActionTree actionTree;
    HiddenWaves hiddenWaves;
    CfgFind cfgFind;

    mutable QRecursiveMutex objectsMutex; // guards the tree and all below
    QList<CfgObject *> objects;
    mutable QHash<quint32, CfgObject *> objectsById; // of the list above, made when first asked for
    QList<CfgObject *> visibleObjects;
    CfgObjects retired;

    quint64 nrOfSamples = 0;
    bool snapTransition = true;
    bool shortSignalNames = false;
    quint64 firstSample = 0;
    quint64 lastSample = 0;
    QString sdfUnit;
    QString viewerUnit;
    QString captor;
    bool mayStore = false; // in place of what the file holds

    WavesCfgWriteCache writer;
};
