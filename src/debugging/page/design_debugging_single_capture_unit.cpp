#include "debugging/page/design_debugging_single_capture_unit.h"

#include "config/main_app_cfg_db.h"
#include "debugging/capture/capture_request.h"
#include "debugging/equations/trigger_and_qualification_widget.h"
#include "debugging/page/capture_result_files.h"
#include "debugging/page/wave_viewer_widget.h"
#include "debugging/panel_parts.h"
#include "debugging/remapping/data_group_selection_widget.h"
#include "debugging/script/ch_design_debugging_single_capture_unit.h"
#include "debugging/settings/capture_settings_widget.h"
#include "foundation/widgets/floating_widget_host.h"
#include "waveviewer/exchange/copy_vantel_files.h"
#include "waveviewer/shell/korvan.h"

#include <QBoxLayout>
#include <QScopedValueRollback>
#include <QSplitter>

template <class Panel>
static Panel *MakeGuest(FloatingWidgetHost *host)
{
    auto *panel = new Panel(host);
    host->SetGuest(panel);
    host->SetTitle(panel->Title());
    return panel;
}

DesignDebuggingSingleCaptureUnit::DesignDebuggingSingleCaptureUnit(QWidget *parent) : QWidget(parent)
{
    setObjectName("DesignDebuggingSingleCaptureUnit");
    auto *rows = Named<QSplitter>("vertical_splitter", this, Qt::Vertical);
    auto *columns = Named<QSplitter>("horizontal_splitter", rows, Qt::Horizontal);
    auto *left = Named<QWidget>("layoutWidget", columns);
    dataGroupSelection = Named<DataGroupSelectionWidget>("dataGroupSelection_widget", left);
    captureSettingsHost = Named<FloatingWidgetHost>("captureSettings_widget", left);
    captureSettings = MakeGuest<CaptureSettingsWidget>(captureSettingsHost);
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

    using Self = DesignDebuggingSingleCaptureUnit;
    connect(dataGroupSelection, &DataGroupSelectionWidget::DataGroupChanged, this, &Self::DataGroupChanged);
    connect(dataGroupSelection, &DataGroupSelectionWidget::ZemLog, this, &Self::ZemLog);
    connect(waveViewer, &WaveViewerWidget::Log, this, &Self::ZemLog);
    const auto resume = [this] {
        if (late && !waveViewer->Viewer()->IsExporting())
            emit LateReport({0, quint32(unitIndex)}, *std::exchange(late, {}));
    };
    connect(waveViewer->Viewer(), &Korvan::ExportOver, this, resume, Qt::QueuedConnection);
    connect(captureSettings, &CaptureSettingsWidget::AboutToConfigure, this, &Self::FinishEditing);
}

DesignDebuggingSingleCaptureUnit::~DesignDebuggingSingleCaptureUnit()
{
    late.reset();
    delete waveViewer; // it delivers events while it ends, so the other widgets must still be whole
}

void DesignDebuggingSingleCaptureUnit::SetCfg(MainAppCfgDB *project, int captureUnitIndex)
{
    const CfgDBCaptureUnit *unit =
        project ? project->CoreInsertion()->CaptureUnits()->CaptureUnitByIndex(captureUnitIndex) : nullptr;
    CfgDBCaptureUnitSettings *const unitSettings =
        unit ? project->DesignDebugging()->CaptureUnitSettingsByIndex(captureUnitIndex) : nullptr;
    if (unitSettings != settings || captureUnitIndex != unitIndex) {
        ++binding;
        captureSettings->SetCfg(nullptr, nullptr); // reports come by the index: those of its capture won't
        outdatedWaves.clear();
        rawFiles.clear();
        late.reset();
    }
    settings = unitSettings;
    unitIndex = captureUnitIndex;
    if (!settings)
        unit = nullptr;
    cfg = unit ? project : nullptr;
    unitId = unit ? unit->Id() : -1;

    CfgDBTriggerSettings *triggers = nullptr;
    if (unit && settings->DataGroup() >= unit->NrOfDataGroups())
        settings->SetDataGroup(0);
    const int group = unit ? settings->DataGroup() : 0;
    if (unit && unit->NrOfDataGroups() > 0)
        triggers = settings->AllDataGroupsSettings()->DataGroupSettingsByIndex(group)->TriggerSettings();
    waveViewer->SetCfg(unit, settings);
    captureSettings->SetCfg(unit, settings);
    equations->SetCfg(cfg, unitIndex, group, triggers);
    dataGroupSelection->SetCfg(cfg, unitIndex);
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
}

std::optional<CaptureProgress> DesignDebuggingSingleCaptureUnit::Progress(const CaptureProgress &progress)
{
    if (finishing || !settings)
        return {};
    const int before = binding;
    const CaptureSettingsWidget::StartedCapture &capture = captureSettings->Started();
    if (progress.getDone() && !capture.ended && capture.LeavesWaves(progress) &&
        capture.dataGroup == settings->DataGroup() && waveViewer->Viewer()->IsExporting()) {
        late = progress;
        CaptureProgress shown = progress;
        shown.setState(CaptureInfo::EncodingStep2);
        captureSettings->Progress(shown);
        emit ZemLog(tr("The new waves are shown when the export of the present ones is over."),
                    LogMessage::Info, false);
        return shown;
    }
    if (const CfgDBWaveViewer *waves = RecordedWaves(capture.dataGroup);
        waves && !capture.ended && !progress.getRunning())
        outdatedWaves[capture.dataGroup] = waves->SdfFile();
    // "Done" is shown last: who sees it finds the files in their place, and may start the next capture.
    if (progress.getDone() && !capture.ended)
        FinishCapture(progress);
    if (binding != before)
        return {};
    captureSettings->Progress(progress);
    return progress;
}

/// Each step may deliver events.
void DesignDebuggingSingleCaptureUnit::FinishCapture(const CaptureProgress &done)
{
    const QScopedValueRollback busy(finishing, true);
    const CaptureSettingsWidget::StartedCapture capture = captureSettings->Started();
    rawFiles.clear();
    if (!capture.waveEncoding && capture.LeavesFiles(done)) {
        const QString path = done.getOutputFolder() + '/' + CaptureBaseName(unitIndex, capture.dataGroup);
        for (const CopyVantelFiles::File &file : CopyVantelFiles::RawFiles(path + ".sdf", {}))
            rawFiles += file.source;
    }
    if (!capture.LeavesWaves(done))
        return captureSettings->EndCapture(done);

    const int before = binding;
    waveViewer->SetHeld(true);
    if (capture.dataGroup == settings->DataGroup())
        waveViewer->Close(false); // the appliance may replace the database when it deletes the capture
    if (binding == before)
        captureSettings->EndCapture(done);
    if (binding == before)
        LoadWaves(done, capture.dataGroup);
    waveViewer->SetHeld(false);
    waveViewer->UpdateCfg(); // the new capture, or else the earlier one again
}

void DesignDebuggingSingleCaptureUnit::LoadWaves(const CaptureProgress &done, int dataGroup)
{
    const int before = binding;
    const CaptureResultFiles files(
        done.getOutputFolder(), unitIndex, dataGroup, settings->GetVantelIntf(), cfg->LocalServer(),
        [this](const QString &text, LogMessage::Type type) { emit ZemLog(text, type, false); });
    const std::optional<CaptureResultFiles::Database> database = files.Fetch(done.getCaptureAborted());
    if (!database || binding != before)
        return;
    if (CfgDBWaveViewer *waves = RecordedWaves(dataGroup)) {
        waves->SetSdfFile(database->path, database->remote);
        waves->SetOpenSdfFile(true);
        outdatedWaves.remove(dataGroup);
    }
}

CfgDBWaveViewer *DesignDebuggingSingleCaptureUnit::RecordedWaves(int dataGroup) const
{
    CfgDBAllDataGroupsSettings &groups = *settings->AllDataGroupsSettings();
    return dataGroup < groups.NrDataGroupsSettings()
               ? groups.DataGroupSettingsByIndex(dataGroup)->WaveViewer()
               : nullptr;
}

bool DesignDebuggingSingleCaptureUnit::ShowsEarlierCapture() const
{
    const int group = settings ? settings->DataGroup() : -1;
    return outdatedWaves.contains(group) && RecordedWaves(group)->SdfFile() == outdatedWaves[group];
}

QStringList DesignDebuggingSingleCaptureUnit::RawFiles() const
{
    return captureSettings->Started().ended ? rawFiles : QStringList();
}

VantelIntf *DesignDebuggingSingleCaptureUnit::Appliance() const { return settings->GetVantelIntf(); }

void DesignDebuggingSingleCaptureUnit::UpdateFromVantelConfig(const CaptureConfigVantel &configuration,
                                                              bool keepSettings)
{
    if (!keepSettings)
        TakeSettings(configuration);
    captureSettings->NoteStart(
        {.size = {configuration.getNrOfCaptures(), configuration.getSamplesPerCapture()},
         .dataGroup = settings->DataGroup(),
         .manualDownload = settings->CaptureControlSettings()->ManualDataDownload(),
         .waveEncoding = !settings->CaptureControlSettings()->DisableWaveEncoding()});
    if (keepSettings)
        captureSettings->RequestRanges(); // the answer under way was let go
}

void DesignDebuggingSingleCaptureUnit::TakeSettings(const CaptureConfigVantel &configuration)
{
    using Settings = CfgDBCaptureControlSettings;
    Settings &control = *settings->CaptureControlSettings();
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
    SetCfg(cfg, unitIndex);
}
