#include "waveviewer/interaction/marker_commands.h"

#include "waveviewer/dialogs/go_to_sample_dialog.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/interaction/panel_dialog.h"

#include <cstdlib>

MarkerCommands::MarkerCommands(WavePanel *panel) : panel(panel) {}

quint64 MarkerCommands::SampleAt(int column) const
{
    const ViewPort *viewPort = panel->GetViewPort();
    return viewPort->Samples().Nearest(column, viewPort->Size().width());
}

void MarkerCommands::MarkerAdd(std::optional<int> column)
{
    const SampleRange samples = panel->GetViewPort()->Samples();
    if (!panel->GetMarkers()->AddMarker(column ? SampleAt(*column) : samples.first + samples.Span() / 2))
        return ShowMessage(
            panel, QMessageBox::Critical, WavePanel::tr("Marker Error"),
            WavePanel::tr("The maximum number of %1 markers has been reached.").arg(WaveMarkers::maxMarkers));
    panel->Refresh(RefreshMarkers);
}

void MarkerCommands::MarkerRemove()
{
    panel->GetMarkers()->RemoveCurrentMarker();
    panel->Refresh(RefreshMarkers);
}

void MarkerCommands::MarkerToggleLock()
{
    panel->GetMarkers()->MarkerLock();
    panel->Refresh(RefreshValues);
}

bool MarkerCommands::MarkerCatch(int column)
{
    WaveMarkers *markers = panel->GetMarkers();
    markers->MakeCurrent(SampleAt(column));
    markers->MoveCurrentByHand(SampleAt(column));
    const bool snapped = SnapTransition(column);
    panel->Refresh(RefreshValues);
    return snapped;
}

void MarkerCommands::MarkerMove(int column)
{
    panel->GetMarkers()->MoveCurrentByHand(SampleAt(column));
    panel->Refresh(RefreshValues);
}

/// Puts the current marker on a transition of the selected waves when there is one near the column.
bool MarkerCommands::SnapTransition(int column)
{
    const std::lock_guard lock(panel->getRefreshMutex());
    WavesCfg *wavesCfg = panel->GetWavesCfg();
    const std::optional<quint64> sample = panel->GetMarkers()->GetCurrentSample();
    if (!wavesCfg->getSnapTransition() || !sample || !panel->GetSdfIntf()->IsInitialised())
        return false;
    const SampleRange samples = panel->GetViewPort()->Samples();
    const int width = panel->GetViewPort()->Size().width();
    const quint64 reach = samples.StartOf(snapDistance + 1, std::max(1, width)) - samples.first;
    const NearTransitions near =
        FindNearTransitions(panel->GetSdfIntf(), wavesCfg->SelectedWaves(), *sample, reach);
    std::optional<quint64> nearest;
    int leastDistance = snapDistance;
    // The later one wins when both are as near.
    for (const std::optional<quint64> &found : {near.before, near.behind}) {
        if (!found || !samples.Contains(*found))
            continue;
        const int distance = std::abs(samples.Column(*found, width) - column);
        if (distance <= leastDistance) {
            leastDistance = distance;
            nearest = found;
        }
    }
    if (nearest)
        panel->GetMarkers()->MoveCurrentByHand(*nearest);
    return nearest.has_value();
}

void MarkerCommands::FindTransition(bool forward, Edge edge)
{
    std::optional<quint64> found;
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        const std::optional<quint64> sample = panel->GetMarkers()->GetCurrentSample();
        if (!sample || !panel->GetSdfIntf()->IsInitialised())
            return;
        found = ::FindTransition(panel->GetSdfIntf(), panel->GetWavesCfg()->SelectedWaves(), *sample, forward,
                                 edge);
    }
    if (found)
        MoveTo(*found);
}

void MarkerCommands::FindTrigger(bool forward)
{
    const std::optional<quint64> sample = panel->GetMarkers()->GetCurrentSample();
    if (!sample)
        return;
    const qint64 trigger = forward ? panel->GetSdfIntf()->NextTriggerPosition(*sample)
                                   : panel->GetSdfIntf()->PreviousTriggerPosition(*sample);
    if (trigger >= 0)
        MoveTo(quint64(trigger));
}

void MarkerCommands::FindMarker(bool forward)
{
    panel->GetMarkers()->SelectNext(forward);
    panel->CenterOnActiveMarker();
    panel->Refresh(RefreshValues);
}

void MarkerCommands::MoveTo(quint64 sample)
{
    panel->GetMarkers()->MoveCurrentToSample(sample);
    panel->CenterOnSample(sample);
    panel->Refresh(RefreshValues);
}

void MarkerCommands::GoToSample()
{
    const quint64 nrOfSamples = panel->GetSdfIntf()->GetNrOfSamples();
    const std::optional<quint64> sample = panel->GetMarkers()->GetCurrentSample();
    if (nrOfSamples == 0 || !sample)
        return;
    ShowDialog(panel, [=, this] {
        auto *dialog = new GoToSampleDialog(*sample, nrOfSamples - 1, panel);
        QObject::connect(dialog, &QDialog::accepted, panel, [=, this] {
            ContinueLater(panel, [=, this, chosen = dialog->getValue()] { MoveTo(chosen); });
        });
        return dialog;
    });
}

void MarkerCommands::ToggleSnapTransition()
{
    WavesCfg *wavesCfg = panel->GetWavesCfg();
    wavesCfg->setSnapTransition(!wavesCfg->getSnapTransition());
}
