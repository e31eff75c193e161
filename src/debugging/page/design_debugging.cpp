#include "debugging/page/design_debugging.h"

#include "capturetypes/remote_path.h"
#include "config/main_app_cfg_db.h"
#include "debugging/capture/unit_capture.h"
#include "debugging/capture/unit_captures.h"
#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/page/multi_capture_widget.h"
#include "debugging/page/wave_viewer_widget.h"
#include "debugging/panel_parts.h"
#include "debugging/remapping/data_group_selection_widget.h"
#include "debugging/script/ch_design_debugging.h"
#include "debugging/settings/capture_settings_widget.h"
#include "foundation/widgets/zem_progress_dialog.h"
#include "waveviewer/shell/korvan.h"

#include <QBoxLayout>
#include <QCoreApplication>
#include <QScopedValueRollback>
#include <QTabBar>
#include <QTabWidget>

/// A tab would take a single ampersand for the mark of a shortcut.
static QString TabText(QString name) { return name.replace('&', "&&"); }

DesignDebugging::DesignDebugging(UnitCaptures &captures, QWidget *parent)
    : QWidget(parent), captures(captures), tabWidget(Named<QTabWidget>("tabWidget", this)),
      multiCapture(
          new MultiCaptureWidget(captures, std::bind_front(&DesignDebugging::FinishSettings, this), this)),
      scriptHandler(std::make_unique<chDesignDebugging>(this))
{
    setObjectName("DesignDebugging");
    tabWidget->setDocumentMode(true);
    tabWidget->tabBar()->setDrawBase(false);
    tabWidget->addTab(multiCapture, QIcon(":/images/Analyzer/RunImmediately.png"), tr("Multi Capture"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(6, 2, 6, 0);
    layout->addWidget(tabWidget);

    connect(multiCapture, &MultiCaptureWidget::Log, this, &DesignDebugging::Log);
    // Those of other units may have given way. Queued: the project may go while they are closed.
    connect(&captures, &UnitCaptures::FilesReplaced, this, &DesignDebugging::UpdateWaves,
            Qt::QueuedConnection);
}

DesignDebugging::~DesignDebugging() { CleanUp(); }

DesignDebugging::Tab *DesignDebugging::MakeTab()
{
    using Page = DesignDebugging;
    auto *tab = new Tab(captures, this);
    tab->hide();
    connect(tab, &Tab::Log, this, &Page::Log);
    connect(tab->DataGroupSelection(), &DataGroupSelectionWidget::ProbesChanged, this, &Page::Rebind);
    connect(tab->WaveViewer()->Viewer(), &Korvan::DefaultSettingsChanged, this,
            [this, tab](const DisplaySettings &before) {
                for (const Tab *other : QList(allTabs)) {
                    if (other != tab)
                        other->WaveViewer()->Viewer()->RefreshDefaultSettingsChanged(before);
                }
            });
    connect(tab->WaveViewer()->Viewer(), &Korvan::ExportOver, &captures, &UnitCaptures::EndLateOnes,
            Qt::QueuedConnection);
    // Queued: what was edited is stored by then, and a script has the answer to its export.
    connect(tab->WaveViewer()->Viewer(), &Korvan::ExportOver, this, &Page::FreeCore, Qt::QueuedConnection);
    connect(tab->DataGroupSelection(), &DataGroupSelectionWidget::EditingOver, this, &Page::FreeCore,
            Qt::QueuedConnection);
    tab->CaptureSettings()->SessionConnected(sessionConnected);
    allTabs += tab;
    return tab;
}

DesignDebugging::Tab *DesignDebugging::TabOf(int unitId) const
{
    const auto found = std::ranges::find(allTabs, unitId, &Tab::Id);
    return found == allTabs.end() ? nullptr : *found;
}

DesignDebugging::Tab *DesignDebugging::TabWith(const std::shared_ptr<UnitCapture> &capture) const
{
    const auto found = std::ranges::find(allTabs, capture, &Tab::Capture);
    return !capture || found == allTabs.end() ? nullptr : *found;
}

void DesignDebugging::SetCfg(MainAppCfgDB *project)
{
    if (!project)
        return;
    cfg = project;
    showsProject = false;
    Rebind();
    const QScopedValueRollback guard(busy, true);
    UpdateWaves();
    refreshAgain = false; // it was meant for the project that goes
}

void DesignDebugging::LetGo(bool keepTabs)
{
    for (Tab *tab : std::as_const(allTabs))
        tab->SetCfg(nullptr, 0);
    tabsAreKept = keepTabs;
    if (keepTabs)
        return;
    multiCapture->SetCfg(nullptr);
}

void DesignDebugging::CleanUp()
{
    captures.LetGo(); // those that wait for the end of an export
    if (cfg)
        SetCfg(cfg);
    cfg = nullptr;
    qDeleteAll(std::exchange(allTabs, {}));
}

void DesignDebugging::UpdateCfg(bool showProgress)
{
    refreshAgain = true;
    if (busy || !cfg)
        return;
    const QScopedValueRollback guard(busy, true);
    while (std::exchange(refreshAgain, false)) {
        showsProject = true;
        Rebind();
        AddTabs(showProgress);
        UpdateWaves();
    }
}

/// Another state of the project has other ids, and maybe another order.
void DesignDebugging::FindUnitsAgain(const CfgDBCaptureUnits &units)
{
    int position = 1;
    for (int index = 0; index < units.NrOfCaptureUnits(); ++index) {
        const QString text = TabText(units.CaptureUnitByIndex(index)->Name());
        int former = position;
        while (former < tabWidget->count() && tabWidget->tabText(former) != text)
            ++former;
        if (former == tabWidget->count())
            continue;
        tabWidget->tabBar()->moveTab(former, position);
        static_cast<Tab *>(tabWidget->widget(position++))->SetCfg(cfg, index);
    }
}

void DesignDebugging::Rebind()
{
    const CfgDBCaptureUnits *units = showsProject ? cfg->Debugged().coreInsertion.CaptureUnits() : nullptr;
    if (units && std::exchange(tabsAreKept, false))
        FindUnitsAgain(*units);
    QList<Tab *> obsolete;
    for (int position = 1; position < tabWidget->count(); ++position) {
        auto *tab = static_cast<Tab *>(tabWidget->widget(position));
        const CfgDBCaptureUnit *unit = units ? units->CaptureUnitById(tab->Id()) : nullptr;
        tab->SetCfg(unit ? cfg : nullptr, unit ? unit->Index() : 0);
        if (tab->Id() < 0)
            obsolete += tab;
        else if (const QString text = TabText(unit->Name()); tabWidget->tabText(position) != text)
            tabWidget->setTabText(position, text);
    }
    multiCapture->SetCfg(units ? cfg : nullptr);
    // Only now that nobody holds a dead record: the focus moves, and another tab is shown.
    for (Tab *tab : std::as_const(obsolete)) {
        tab->Close();
        tabWidget->removeTab(tabWidget->indexOf(tab));
    }
}

void DesignDebugging::AddTabs(bool showProgress)
{
    std::optional<ZemProgressDialog> progress;
    for (int index = 0; showsProject; ++index) {
        // An event may have brought another core.
        const CfgDBCaptureUnits &units = *cfg->Debugged().coreInsertion.CaptureUnits();
        if (index >= units.NrOfCaptureUnits())
            break;
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(index);
        if (TabOf(unit.Id()) || !cfg->DesignDebugging()->CaptureUnitSettingsByIndex(index))
            continue;
        const QString name = unit.Name();
        const auto spare = std::ranges::find(allTabs, -1, &Tab::Id);
        Tab *const tab = spare == allTabs.end() ? MakeTab() : *spare;
        tab->SetCfg(cfg, index);
        tabWidget->insertTab(index + 1, tab, TabText(name));
        if (!showProgress)
            continue;
        if (!progress) {
            progress.emplace(this);
            progress->setMaximum(units.NrOfCaptureUnits());
            progress->setCancelVisible(false);
            progress->setMinimumDuration(500); // a few units take no time, and a dialog would only flash
        }
        progress->setLabelText(tr("Adding capture unit '%1'...").arg(name));
        progress->setValue(index);
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
}

void DesignDebugging::UpdateWaves()
{
    for (const Tab *tab : QList(allTabs))
        tab->WaveViewer()->UpdateCfg();
}

void DesignDebugging::RequestRanges()
{
    for (const Tab *tab : QList(allTabs))
        tab->CaptureSettings()->RequestRanges();
}

void DesignDebugging::CloseAllRemoteSdfDataBases()
{
    for (const Tab *tab : QList(allTabs))
        tab->WaveViewer()->CloseRemote();
}

void DesignDebugging::CloseWavesOn(const QString &serialNr)
{
    for (const Tab *tab : QList(allTabs))
        if (!serialNr.isEmpty() &&
            RemotePath::FromName(tab->WaveViewer()->Viewer()->SdfFileName()).appliance == serialNr)
            tab->WaveViewer()->Close(true);
}

bool DesignDebugging::CloseWaves(int captureUnitIndex, int dataGroup)
{
    Tab *const tab = TabWith(captures.At(captureUnitIndex));
    return !tab || tab->CloseWaves(dataGroup);
}

void DesignDebugging::WithWavesClosed(const std::function<void()> &work)
{
    for (const Tab *tab : QList(allTabs))
        tab->WaveViewer()->CloseLocal();
    work();
    for (const Tab *tab : QList(allTabs))
        tab->WaveViewer()->SetPaused(tab->Capture() && tab->Capture()->IsEnding());
    UpdateWaves();
}

bool DesignDebugging::KeepsCore()
{
    coreWaits = std::ranges::any_of(allTabs, [](const Tab *tab) {
        return tab->WaveViewer()->Viewer()->ExportRuns() || tab->DataGroupSelection()->IsEditing();
    });
    return coreWaits;
}

void DesignDebugging::FreeCore()
{
    if (coreWaits && !KeepsCore())
        emit CoreIsFree();
}

void DesignDebugging::AbortExports()
{
    for (const Tab *tab : std::as_const(allTabs))
        tab->WaveViewer()->Viewer()->AbortExport();
}

void DesignDebugging::SessionConnected(bool connected)
{
    sessionConnected = connected;
    for (const Tab *tab : std::as_const(allTabs))
        tab->CaptureSettings()->SessionConnected(connected);
}

int DesignDebugging::SelectCaptureUnitByName(const QString &name)
{
    for (int position = 0; position < tabWidget->count(); ++position) {
        if (tabWidget->tabText(position) == TabText(name)) {
            tabWidget->setCurrentIndex(position);
            return 0;
        }
    }
    return -1;
}

int DesignDebugging::SelectCaptureUnitByIndex(int position)
{
    if (position < 0 || position >= tabWidget->count())
        return -1;
    tabWidget->setCurrentIndex(position);
    return position;
}

QString DesignDebugging::CaptureUnitName() const
{
    return tabWidget->tabText(tabWidget->currentIndex()).replace("&&", "&");
}

DesignDebuggingSingleCaptureUnit *DesignDebugging::GetCaptureUnit() const
{
    return qobject_cast<Tab *>(tabWidget->currentWidget());
}

/// Before several units start: what is being typed counts, and what the appliance makes of it.
ZemRes DesignDebugging::FinishSettings(const QList<int> &units)
{
    for (const int unit : units) {
        if (Tab *tab = TabWith(captures.At(unit)))
            tab->FinishEditing();
    }
    for (const int unit : units) {
        const Tab *const tab = TabWith(captures.At(unit));
        if (const ZemRes waited = tab ? tab->CaptureSettings()->AwaitRanges() : ZemRes(); waited.HasError())
            return waited;
    }
    return {};
}

void DesignDebugging::UpdateFromVantelConfig(const CaptureTarget &target,
                                             const CaptureConfigVantel &configuration)
{
    if (Tab *tab = TabWith(captures.At(int(target.CaptureUnitIndexAt(0)))))
        tab->UpdateFromVantelConfig(configuration);
}
