#include "debugging/page/wave_viewer_widget.h"

#include "capturetypes/capture_name.h"
#include "capturetypes/vantel_intf.h"
#include "config/captureunits/cfg_db_capture_unit.h"
#include "config/debugging/cfg_db_design_debugging.h"
#include "debugging/panel_parts.h"
#include "foundation/system/os_info.h"
#include "foundation/widgets/draggable_label.h"
#include "foundation/work_stop.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/shell/korvan.h"

#include <QBoxLayout>
#include <QCoreApplication>

WaveViewerWidget::WaveViewerWidget(QWidget *parent)
    : FloatingWidget(parent),
      viewer(new Korvan(this, std::bind_front(&WaveViewerWidget::DefaultSdfFile, this)))
{
    setObjectName("WaveViewerWidget");
    viewer->setWindowFlags(Qt::Widget);
    viewer->RemoveMenuBar();
    const PanelFrame frame(this, tr("Wave Viewer"));
    title = frame.title;
    SetDraggableWidget(title);
    frame.contents->addWidget(viewer);

    connect(viewer, &Korvan::Log, this, &WaveViewerWidget::Log);
    connect(viewer, &Korvan::DataBaseChanged, this, [this](const QString &file, bool remote) {
        shownFile = file;
        if (CfgDBWaveViewer *const shown = ShownSettings(); shown && !shown->IsCapture())
            shown->SetSdfFile(file, remote);
    });
}

WaveViewerWidget::~WaveViewerWidget()
{
    delete viewer; // it delivers events while it ends, also to this widget
}

QString WaveViewerWidget::DefaultSdfFile() const
{
    const CfgDBWaveViewer *const shown = ShownSettings();
    if (shown && !shown->SdfFile().isEmpty())
        return shown->SdfFile();
    return unit ? CaptureBaseName(unit->Index(), settings->DataGroup()) + ".sdf" : QString();
}

QString WaveViewerWidget::Title() { return TitleWithUnit(unit ? unit->Name() : "", title->text()); }

void WaveViewerWidget::SetCfg(const CfgDBCaptureUnit *newUnit, CfgDBCaptureUnitSettings *newSettings)
{
    unit = newUnit;
    if (std::exchange(settings, newSettings) != newSettings)
        shownGroupId.reset();
}

QString WaveViewerWidget::OtherFile() const
{
    const CfgDBWaveViewer *const waves = ShownSettings();
    const bool isOwn = waves && waves->IsCapture() && waves->SdfFile() == shownFile;
    return isOwn || viewer->SdfFileName().isEmpty() ? QString() : QFileInfo(shownFile).fileName();
}

/// By its id, which stays when other data groups are removed.
CfgDBWaveViewer *WaveViewerWidget::ShownSettings() const
{
    for (int i = 0; unit && i < unit->NrOfDataGroups(); ++i) {
        if (unit->DataGroupByIndex(i)->Id() == shownGroupId)
            return settings->AllDataGroupsSettings()->DataGroupSettingsByIndex(i)->WaveViewer();
    }
    return nullptr;
}

int WaveViewerWidget::SelectedGroupId() const
{
    const CfgDBDataGroup *group = unit ? unit->DataGroupByIndex(settings->DataGroup()) : nullptr;
    return group ? group->Id() : -1;
}

void WaveViewerWidget::UpdateCfg()
{
    if (closing > 0)
        return; // whoever closes it updates it afterwards
    if (shownGroupId != SelectedGroupId()) {
        Close(false);
        shownGroupId = SelectedGroupId();
    }
    viewer->SetVantelIntf(settings ? settings->GetVantelIntf() : nullptr);
    TakeLoadResult();
    const CfgDBWaveViewer *const shown = ShownSettings();
    if (paused || load || !shown || !shown->OpenSdfFile() || shown->SdfFile().isEmpty() ||
        !viewer->SdfFileName().isEmpty() || RunningOnVantel::OnVantel())
        return;
    load = std::make_unique<LoadFileResult>();
    shownFile = shown->SdfFile(); // a script may export before the viewer's news are here
    viewer->LoadDataBase(shownFile, load.get());
}

/// A file that can't be loaded isn't tried again, or each refresh would bring its box.
void WaveViewerWidget::TakeLoadResult()
{
    if (!load || !load->IsDone())
        return;
    if (CfgDBWaveViewer *shown = ShownSettings(); !load->Wait() && shown)
        shown->SetOpenSdfFile(false);
    load.reset();
}

void WaveViewerWidget::WaitForLoad() const
{
    // A file dialog, or the box of a load that failed, can't return before this call has.
    if (!load || viewer->HoldsGuiThread())
        return;
    const auto wait = [this, loading = *load] {
        const std::stop_callback onAbort(WorkStop(), [this] { viewer->GiveUpLoad(); });
        loading.Wait(WaitEvents::WithoutUserInput);
    };
    const CfgDBWaveViewer *shown = ShownSettings();
    if (shown && shown->IsRemoteFile() && settings->GetVantelIntf())
        settings->GetVantelIntf()->WaitFor(wait);
    else
        wait();
}

void WaveViewerWidget::Close(bool forget)
{
    ++closing;
    WaitForLoad();
    TakeLoadResult();
    load.reset();
    QCoreApplication::sendPostedEvents(viewer, QEvent::MetaCall); // its news are about the present group
    viewer->CloseDataBase();
    if (CfgDBWaveViewer *shown = ShownSettings(); shown && forget)
        shown->SetOpenSdfFile(false);
    --closing;
}

void WaveViewerWidget::CloseRemote()
{
    for (int i = 0; unit && i < unit->NrOfDataGroups(); ++i) {
        CfgDBWaveViewer &files =
            *settings->AllDataGroupsSettings()->DataGroupSettingsByIndex(i)->WaveViewer();
        if (files.IsRemoteFile())
            files.SetOpenSdfFile(false);
    }
    if (const CfgDBWaveViewer *shown = ShownSettings(); shown && shown->IsRemoteFile())
        Close(true);
}

void WaveViewerWidget::CloseLocal()
{
    paused = true;
    if (const CfgDBWaveViewer *shown = ShownSettings();
        shown && !shown->IsRemoteFile() && !viewer->IsExporting())
        Close(false);
}
