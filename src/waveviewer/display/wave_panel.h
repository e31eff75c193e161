#pragma once

#include "waveviewer/actions/ui_locker.h"
#include "waveviewer/actions/user_action.h"
#include "waveviewer/display/panel_painter.h"
#include "waveviewer/display/view_port.h"
#include "waveviewer/display/wave_markers.h"
#include "waveviewer/display/wave_panel_refresh.h"

#include <deque>
#include <QWidget>
#include <stop_token>

class CapturesBand;
class ColumnSplitter;
class MarkerView;
class WaveLabelView;
class WaveTimeScaleButtons;
class WaveTimeScaleRuler;
class WaveView;

/// The waves of one signal database, with the names and values of their signals: the centre of the viewer.
///
/// What the user does leaves it as UserActionEvent. The handlers of these actions call the commands below, in
/// any thread; a command changes what is to be shown and asks for a refresh, and the picture on the screen
/// follows.
class WavePanel : public QWidget
{
    Q_OBJECT

public:
    /// The results of opening a file.
    enum OpenResult : int {
        Opened = 0,
        CannotOpen = -1, // missing, unreadable or of another kind
        NoDatabase = -10,
        Corrupted = -20,    // or being written
        NewerVersion = -30, // or no appliance to read it from
        NoReference = -40,
        Replaced = -50, // by a later capture on the appliance
    };

    /// The locker is borrowed.
    explicit WavePanel(UiLocker *uiLocker, QWidget *parent = nullptr);
    ~WavePanel() override;

    // The parts of the panel.
    UiLocker *GetUiLocker() const { return uiLocker; }
    SdfIntf *GetSdfIntf() { return &sdfIntf; }
    WavesCfg *GetWavesCfg() { return &wavesCfg; }
    WaveMarkers *GetMarkers() { return &markers; }
    ViewPort *GetViewPort() { return &viewPort; }
    WaveLabelView *GetNameView() const { return nameView; }
    WaveLabelView *GetValueView() const { return valueView; }
    WaveView *GetWaveView() const { return waveView; }
    /// What is on the screen now; in the GUI thread.
    const PanelPicture &GetPicture() const { return shown; }

    /// Borrowed; null without an appliance.
    void SetVantelIntf(VantelIntf *value) { vantelIntf = value; }

    // Refreshes.

    /// Held by whoever changes the database or the rows.
    RefreshLock &getRefreshMutex() { return refresh.getRefreshMutex(); }
    void WaitIdle() { refresh.WaitIdle(); }
    /// The same, and nothing is refreshed any more.
    void WaitIdleAndDisable() { refresh.WaitIdleAndDisable(); }
    /// Waits also for what a picture gets later: the spikes of signed curves.
    void WaitForExactPicture()
    {
        WaitIdle();
        painter.WaitForExactValues();
        WaitIdle();
    }

    // Opening and closing.

    /// The open database's; empty without one.
    QString SdfFileName() const { return sdfIntf.GetFileName(); }
    /// Asks for a file. 0 when the user chose none.
    int LoadFileDialog();
    /// Opens a database, a reference to one on the appliance, or a dump that is imported first. Failures are
    /// shown, but for a missing file.
    int LoadFile(const QString &path, bool keepsMarkers = false);
    /// The same database, but the usual name of a capture leads to the latest one.
    int LoadAgain();
    /// The same database.
    int ReloadSdfFile();
    void CloseSdfFile();
    /// Takes a result of opening the source; the refresh lock is held. A failure is logged, and stands in the
    /// place of all rows. Returns the result.
    int NoteOpening(int result);
    /// Ends the import or the calls to an appliance that are under way, so that the load fails.
    void GiveUpLoad();
    /// Lays out the rows as stored beside the database, or one for each signal. To be called with the refresh
    /// lock held.
    void ReadWavesCfg();
    /// First settings again, for the program and for the open database.
    void ResetAllSettings();

    // What is in view.
    void GetVisibleSamples(quint64 &first, quint64 &last) const;
    /// Shows a range, given from either end, as far as the database has it.
    void Zoom(quint64 first, quint64 last);
    /// To be called when the view port was moved: the picture and the stored range follow.
    void SamplesChanged();
    /// At the column of the mouse, or at the end of the view that is nearest to it.
    void ZoomIn();
    void ZoomOut();
    void ZoomFull();
    /// Back to the range before.
    void ZoomLast();
    /// Remembers the range in view for ZoomLast().
    void StoreZoomPosition();
    /// Shows the sample, unless it is in view.
    void CenterOnSample(quint64 sample);
    void CenterOnActiveMarker();

    void HScroll(bool backwards, quint32 steps);
    void VScroll(bool up, bool page);
    void VerticalScroll(int offset);
    void VScrollTop() { VerticalScroll(0); }
    void VScrollBottom() { VerticalScroll(viewPort.MaxVerticalOffset()); }
    /// Follows the mouse that drags the waves.
    void Pan(const QPoint &delta);
    /// Scrolls down or up to the row when it is out of view. To be called with the refresh lock held.
    void MakeVisible(const CfgObject *object);

    /// The row at a height of the rows' canvas, or null.
    CfgObject *FindCfgObjectFromMousePos(const QPoint &position) const;
    /// The bus or group whose arrow is at a place of the name column, or null.
    CfgObject *ExpanderAt(const QPoint &position) const;

    /// The unit in which times are shown. An empty one changes nothing.
    void TimeUnit(const QString &unit);

public slots:
    /// Returns at once, in any thread.
    void Refresh(RefreshFlags request) { refresh.Refresh(request); }

signals:
    void UserActionEvent(UserAction *action);
    /// The screen shows another GetPicture().
    void PictureShown();
    /// A busy text, or the end of the work.
    void ShowProgressBusDialog(const QString &text, bool show);
    void UpdateProgress(int percent);

    /// The open database goes: windows that show its signals close now. In the GUI thread.
    void DataBaseCloses();
    void DataBaseChanged(const QString &fileName, bool remote);
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false);

protected:
    void mousePressEvent(QMouseEvent *event) override;

private:
    std::unique_ptr<SdfFile> FindDatabase(const QString &path, const std::stop_token &givenUp, int &result);
    std::unique_ptr<SdfFile> FindRemoteDatabase(const QString &path, int &result);
    bool LeftToOther(const std::function<void()> &command);
    int LoadSdfFile(std::unique_ptr<SdfFile> file, RefreshFlags request, bool keepsMarkers);
    void ShowFailure(int result);
    QString FailureText();
    QList<std::pair<QString, quint32>> CapturedSignals() const;
    void CloseDatabase();
    void GoOn(bool asLeft);
    void StartMarkers();

    std::shared_ptr<void> ShowThatItTakesLong();
    void RunRefresh(RefreshFlags request);
    void ShowNewest();

    UiLocker *uiLocker;
    VantelIntf *vantelIntf = nullptr;
    SdfIntf sdfIntf;
    WavesCfg wavesCfg{&sdfIntf};
    ViewPort viewPort;
    WaveMarkers markers;

    std::mutex loadMutex;
    std::stop_source load; // the last one
    // The file that was loaded last, as it was named, and where that led to.
    QString named;
    QString found;

    std::mutex historyMutex;
    std::deque<SampleRange> zoomHistory; // the newest last
    /// What was in view of the database closed last. A new capture of its signals goes on there.
    struct {
        QList<std::pair<QString, quint32>> captured;
        int verticalOffset = 0;
        std::deque<SampleRange> zoomHistory;
    } left;

    // From the refreshes to the screen.
    PanelPainter painter{&wavesCfg, [this] { Refresh(RefreshZoom); }};
    std::mutex newestMutex;
    std::optional<PanelPicture> newest; // not on the screen yet
    std::vector<UiFeatures> toUnlock;   // when it is
    QString failure;                    // to open the database
    PanelPicture shown;

    WaveTimeScaleButtons *nameCell;
    WaveTimeScaleRuler *ruler;
    ColumnSplitter *splitter;
    WaveLabelView *nameView;
    WaveLabelView *valueView;
    WaveView *waveView;
    CapturesBand *capturesBand;
    MarkerView *markerView;

    WavePanelRefresh refresh; // the last to be made: its thread uses all of the above
};
