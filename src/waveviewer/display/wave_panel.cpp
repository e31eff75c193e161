#include "waveviewer/display/wave_panel.h"

#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/captures_band.h"
#include "waveviewer/display/column_splitter.h"
#include "waveviewer/display/marker_view.h"
#include "waveviewer/display/wait_cursor.h"
#include "waveviewer/display/wave_label_view.h"
#include "waveviewer/display/wave_time_scale.h"
#include "waveviewer/display/wave_view.h"

#include <QHBoxLayout>
#include <QMenu>
#include <QMouseEvent>
#include <QTimer>

namespace
{

/// Every refresh makes the picture of what is in view, where rows that look the same as before cost nothing.
/// These do more.
struct RefreshKind {
    RefreshFlags request;
    bool measuresRows = false;
    std::optional<UiFeatures> unlocks = {};
};
constexpr RefreshKind refreshKinds[] = {
    {.request = RefreshAfterLoad, .unlocks = UiFeatures::Load},
    {.request = RefreshAfterReload, .unlocks = UiFeatures::Edit},
    {.request = RefreshAfterClose, .unlocks = UiFeatures::Close},
    {.request = RefreshWaveRenamed, .measuresRows = true},
    {.request = RefreshWaveHeight, .measuresRows = true},
    {.request = RefreshFormat, .measuresRows = true}, // curves have heights of their own
    {.request = RefreshSettings, .measuresRows = true},
};

RefreshKind KindOf(RefreshFlags request)
{
    const auto kind = std::ranges::find(refreshKinds, request, &RefreshKind::request);
    return kind == std::end(refreshKinds) ? RefreshKind{request} : *kind;
}

} // namespace

WavePanel::WavePanel(UiLocker *uiLocker, QWidget *parent)
    : QWidget(parent), uiLocker(uiLocker), refresh([this](RefreshFlags request) { RunRefresh(request); })
{
    setObjectName("wavePanel");
    connect(&sdfIntf, &SdfIntf::Log, this, &WavePanel::Log);
    connect(&wavesCfg, &WavesCfg::ShowProgressBusDialog, this, &WavePanel::ShowProgressBusDialog);

    nameCell = new WaveTimeScaleButtons(this);
    ruler = new WaveTimeScaleRuler(this);
    nameView = new WaveLabelView(UserAction::FromNamePane, nameCell, this);
    valueView = new WaveLabelView(UserAction::FromValuePane, new WaveTimeScaleLabel(this), this);
    waveView = new WaveView(&viewPort, ruler, this);
    connect(nameCell, &WaveTimeScaleButtons::UserActionEvent, this, &WavePanel::UserActionEvent);

    splitter = new ColumnSplitter(this);
    for (WaveViewBase *column : std::initializer_list<WaveViewBase *>{nameView, valueView, waveView}) {
        splitter->addWidget(column);
        splitter->setStretchFactor(splitter->indexOf(column), column == waveView ? 1 : 0);
        connect(column, &WaveViewBase::UserActionEvent, this, &WavePanel::UserActionEvent);
    }
    connect(waveView->Canvas(), &DrawingWidget::Resized, this, [this] { Refresh(RefreshMarkers); });
    capturesBand = new CapturesBand(this);
    markerView = new MarkerView(this);

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(splitter);
}

WavePanel::~WavePanel()
{
    WaitIdleAndDisable();
    painter.ForgetValues();
    delete splitter; // the columns use members of the panel
}

void WavePanel::mousePressEvent(QMouseEvent *event)
{
    // Only what no column took gets here: a click on a ruler or on what lies around it.
    if (event->button() != Qt::RightButton || shown.timeLabel.Unit().isEmpty())
        return;
    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const char *unit : {"s", "ms", "us", "ns", "ps", "fs"})
        menu->addAction(unit, this, [this, unit] { emit UserActionEvent(new UserActionTimeUnit(unit)); });
    menu->popup(event->globalPosition().toPoint());
}

/// Shows the wait cursor as soon as the refresh takes longer than the user would overlook. To be held
/// meanwhile.
std::shared_ptr<void> WavePanel::ShowThatItTakesLong()
{
    const auto cursor = std::make_shared<std::unique_ptr<WaitCursor>>();
    QMetaObject::invokeMethod(this, [this, watched = std::weak_ptr(cursor)] {
        QTimer::singleShot(std::chrono::milliseconds(300), this, [watched] {
            if (const auto cursor = watched.lock())
                *cursor = std::make_unique<WaitCursor>();
        });
    });
    return cursor;
}

void WavePanel::RunRefresh(RefreshFlags request)
{
    const std::shared_ptr<void> cursor = ShowThatItTakesLong();
    const RefreshKind kind = KindOf(request);
    if (kind.measuresRows)
        painter.MeasureAgain();
    if (request == RefreshAfterLoad) // not whenever a row unfolds
        RunInGuiThread([this, width = painter.MeasureRows(viewPort)] {
            splitter->FitNames(width + WaveLabelView::spaceBehindText);
        });
    PanelPicture picture = painter.Paint(viewPort, markers.GetCurrentSample());
    {
        const std::lock_guard lock(newestMutex);
        const bool isPending = newest.has_value();
        newest = std::move(picture);
        newest->failure = failure;
        if (kind.unlocks)
            toUnlock.push_back(*kind.unlocks);
        if (isPending)
            return;
    }
    QMetaObject::invokeMethod(this, &WavePanel::ShowNewest, Qt::QueuedConnection);
}

void WavePanel::ShowNewest()
{
    std::vector<UiFeatures> unlocked;
    {
        const std::lock_guard lock(newestMutex);
        shown = std::move(*newest);
        newest.reset();
        unlocked.swap(toUnlock);
    }
    nameCell->EnableButtons(shown.hasDatabase);
    ruler->Show(shown);
    nameView->Show(shown.names, shown.nameWidth);
    valueView->Show(shown.values, shown.valueWidth);
    waveView->Show(shown);
    capturesBand->Show(shown);
    markerView->Show(shown, markers.Markers());
    emit PictureShown();
    for (const UiFeatures feature : unlocked)
        uiLocker->Unlock(feature);

    // No other refresh looks at the old rows now, and no picture shows them.
    if (std::unique_lock lock(getRefreshMutex(), std::try_to_lock); lock)
        wavesCfg.DropRetired();
}
