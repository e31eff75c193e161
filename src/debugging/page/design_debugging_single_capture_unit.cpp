#include "debugging/page/design_debugging_single_capture_unit.h"

#include "config/main_app_cfg_db.h"
#include "debugging/capture/unit_capture.h"
#include "debugging/capture/unit_captures.h"
#include "debugging/equations/trigger_and_qualification_widget.h"
#include "debugging/page/wave_viewer_widget.h"
#include "debugging/panel_parts.h"
#include "debugging/remapping/data_group_selection_widget.h"
#include "debugging/script/ch_design_debugging_single_capture_unit.h"
#include "debugging/settings/capture_settings_widget.h"
#include "foundation/commands/script_setters.h"
#include "foundation/widgets/floating_widget_host.h"
#include "waveviewer/shell/korvan.h"

#include <QBoxLayout>
#include <QSplitter>

using Self = DesignDebuggingSingleCaptureUnit;

template <class Panel>
static Panel *MakeGuest(FloatingWidgetHost *host, auto &&...neighbours)
{
    auto *panel = new Panel(neighbours..., host);
    host->SetGuest(panel);
    host->SetTitle(panel->Title());
    return panel;
}

DesignDebuggingSingleCaptureUnit::DesignDebuggingSingleCaptureUnit(UnitCaptures &captures, QWidget *parent)
    : QWidget(parent), captures(captures)
{
    setObjectName("DesignDebuggingSingleCaptureUnit");
    auto *rows = Named<QSplitter>("vertical_splitter", this, Qt::Vertical);
    auto *columns = Named<QSplitter>("horizontal_splitter", rows, Qt::Horizontal);
    auto *left = Named<QWidget>("layoutWidget", columns);
    dataGroupSelection = Named<DataGroupSelectionWidget>("dataGroupSelection_widget", left);
    captureSettingsHost = Named<FloatingWidgetHost>("captureSettings_widget", left);
    captureSettings = MakeGuest<CaptureSettingsWidget>(captureSettingsHost, captures,
                                                       std::bind_front(&Self::FinishEditing, this));
    equations = Named<TriggerAndQualificationWidget>("triggerAndQualification_widget", columns);
    waveViewerHost = Named<FloatingWidgetHost>("waveViewer_widget", rows);
    waveViewer = MakeGuest<WaveViewerWidget>(waveViewerHost);
    scriptHandler = std::make_unique<chDesignDebuggingSingleCaptureUnit>(*this);

    auto *leftLayout = new QVBoxLayout(left);
    leftLayout->setContentsMargins({});
    leftLayout->addWidget(dataGroupSelection);
    leftLayout->addWidget(captureSettingsHost, 1);
    columns->setChildrenCollapsible(false);
    columns->setStretchFactor(1, 1);
    rows->setSizes({5100, 4900}); // shares
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 4, 0, 0);
    layout->addWidget(rows);

    connect(dataGroupSelection, &DataGroupSelectionWidget::DataGroupChanged, this, &Self::DataGroupChanged);
    connect(dataGroupSelection, &DataGroupSelectionWidget::ZemLog, this, &Self::Log);
    connect(waveViewer, &WaveViewerWidget::Log, this, &Self::Log);
    connect(waveViewer->Viewer(), &Korvan::DataBaseChanged, this, &Self::UpdateWavesTitle);
    connect(captureSettings, &CaptureSettingsWidget::Log, this, &Self::Log);
}

DesignDebuggingSingleCaptureUnit::~DesignDebuggingSingleCaptureUnit()
{
    delete waveViewer; // it delivers events while it ends, so the other widgets must still be whole
}

void DesignDebuggingSingleCaptureUnit::SetCfg(MainAppCfgDB *project, int captureUnitIndex)
{
    const CfgDBCaptureUnit *unit =
        project ? project->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(captureUnitIndex)
                : nullptr;
    settings = unit ? project->DesignDebugging()->CaptureUnitSettingsByIndex(captureUnitIndex) : nullptr;
    unitIndex = captureUnitIndex;
    if (!settings)
        unit = nullptr;
    cfg = unit ? project : nullptr;
    unitId = unit ? unit->Id() : -1;
    FollowCapture(unit ? captures.At(unitIndex) : nullptr);

    CfgDBTriggerSettings *triggers = nullptr;
    if (unit && settings->DataGroup() >= unit->NrOfDataGroups())
        settings->SetDataGroup(0);
    const int group = unit ? settings->DataGroup() : 0;
    if (unit && unit->NrOfDataGroups() > 0)
        triggers = settings->AllDataGroupsSettings()->DataGroupSettingsByIndex(group)->TriggerSettings();
    waveViewer->SetCfg(unit, settings);
    captureSettings->SetCfg(unit, settings, capture);
    equations->SetCfg(cfg, unitIndex, group, triggers);
    dataGroupSelection->SetCfg(cfg, unitIndex);
    UpdateWavesTitle();
}

void DesignDebuggingSingleCaptureUnit::FollowCapture(const std::shared_ptr<UnitCapture> &newCapture)
{
    if (newCapture == capture)
        return;
    if (capture)
        capture->disconnect(this);
    capture = newCapture;
    waveViewer->SetPaused(capture && capture->IsEnding());
    if (!capture)
        return;
    connect(capture.get(), &UnitCapture::FilesReplaced, this, &Self::ShowWaves);
    connect(capture.get(), &UnitCapture::Changed, this, &Self::UpdateWavesTitle);
}

void DesignDebuggingSingleCaptureUnit::FinishEditing()
{
    equations->FinishEditing();
    captureSettings->FinishEditing();
}

void DesignDebuggingSingleCaptureUnit::Close()
{
    captureSettingsHost->Close(0);
    waveViewerHost->Close(0);
    equations->Close();
}

void DesignDebuggingSingleCaptureUnit::DataGroupChanged(int index)
{
    equations->FinishEditing();
    settings->SetDataGroup(index);
    SetCfg(cfg, unitIndex);
    waveViewer->UpdateCfg();
    UpdateWavesTitle();
}

bool DesignDebuggingSingleCaptureUnit::CloseWaves(int dataGroup)
{
    const bool shown = dataGroup == settings->DataGroup();
    if (shown && waveViewer->Viewer()->IsExporting())
        return false;
    waveViewer->SetPaused(true);
    if (shown)
        waveViewer->Close(false);
    return true;
}

/// Of the new capture, or else of the earlier one again.
void DesignDebuggingSingleCaptureUnit::ShowWaves()
{
    waveViewer->SetPaused(false);
    waveViewer->UpdateCfg();
    UpdateWavesTitle();
}

void DesignDebuggingSingleCaptureUnit::UpdateWavesTitle()
{
    const CfgDBWaveViewer *const waves = Waves();
    const QString shown = waves && !waves->SdfFile().isEmpty() ? ShownInstead() : QString();
    waveViewer->SetTitle(shown.isEmpty() ? tr("Wave Viewer") : tr("Wave Viewer (%1)").arg(shown));
}

/// Of the selected data group; null without one.
const CfgDBWaveViewer *DesignDebuggingSingleCaptureUnit::Waves() const
{
    CfgDBDataGroupSettings *const group =
        settings ? settings->AllDataGroupsSettings()->DataGroupSettingsByIndex(settings->DataGroup())
                 : nullptr;
    return group ? group->WaveViewer() : nullptr;
}

QString DesignDebuggingSingleCaptureUnit::ShownInstead() const
{
    const CfgDBWaveViewer *const waves = Waves();
    const QString otherFile = waveViewer->OtherFile();
    return otherFile.isEmpty() && waves && waves->IsOutdated() ? tr("earlier capture") : otherFile;
}

QString DesignDebuggingSingleCaptureUnit::ExportRefusal() const
{
    const bool hasStatus = capture && (capture->IsRunning() || capture->LastReport());
    return hasStatus && !ShownInstead().isEmpty()
               ? WithReason(tr("The wave viewer doesn't have the waves of the last capture."),
                            capture->WhyNoWaves())
               : QString();
}

QStringList DesignDebuggingSingleCaptureUnit::RawFiles() const
{
    return capture ? capture->RawFiles() : QStringList();
}

VantelIntf *DesignDebuggingSingleCaptureUnit::Appliance() const { return settings->GetVantelIntf(); }

void DesignDebuggingSingleCaptureUnit::UpdateFromVantelConfig(const CaptureConfigVantel &configuration)
{
    using Settings = CfgDBCaptureControlSettings;
    const CfgDBCaptureUnit &unit =
        *cfg->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(unitIndex);
    const Settings sent = settings->CaptureControlSettings()->PossibleWith(unit);
    Settings control = sent;
    control.SetTransferMode(configuration.getTransferMode() == CaptureConfigVantel::Burst ? Settings::Burst
                                                                                          : Settings::Stream);
    control.SetSamplesPerSegment(configuration.getSamplesPerCapture());
    control.SetNrOfSegments(configuration.getNrOfCaptures());
    control.SetTriggerPosition(configuration.getTriggerPosition());
    control.SetTriggerCounterEnable(configuration.getTriggerCounterEnable());
    control.SetTriggerCounterValue(configuration.getTriggerCounterValue());
    control.SetTriggerCounterContiguous(configuration.getTriggerCounterContiguous());
    control.SetQualificationCounterEnable(configuration.getQualificationCounterEnable());
    control.SetQualificationCounterValue(configuration.getQualificationCounterValue());
    control.SetQualificationCounterContiguous(configuration.getQualificationCounterContiguous());
    if (control != sent) // else what waits for another core stays
        *settings->CaptureControlSettings() = control;
    captureSettings->DropAnswer();
    SetCfg(cfg, unitIndex);
}
