#include "waveviewer/interaction/bus_editing.h"

#include "waveviewer/dialogs/create_bus_dialog.h"
#include "waveviewer/display/track_progress.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/interaction/panel_dialog.h"

#include <QRegularExpression>

BusEditing::BusEditing(WavePanel *panel) : panel(panel), wavesCfg(panel->GetWavesCfg()) {}

void BusEditing::Run(const QString &text, RefreshFlags refresh, const Edit &edit)
{
    panel->GetUiLocker()->Lock(UiFeatures::Edit);
    emit panel->ShowProgressBusDialog(text, true);
    bool written = false;
    {
        WavePanelTrackProgress progress(panel);
        const std::lock_guard lock(panel->getRefreshMutex());
        if (edit(progress.Percent(), written) == 0)
            wavesCfg->StoreCfg(written);
        if (written)
            panel->NoteOpening(panel->GetSdfIntf()->ReloadSource());
        wavesCfg->UpdateVerticalOffsets(); // the mouse may be there before the refresh
    }
    emit panel->ShowProgressBusDialog({}, false);
    if (written)
        return panel->Refresh(RefreshAfterReload); // which unlocks the feature
    panel->GetUiLocker()->Unlock(UiFeatures::Edit);
    panel->Refresh(refresh);
}

WaveCfg *BusEditing::Bus(quint32 rowId) const
{
    auto *wave = AsWave(wavesCfg->Object(rowId));
    return wave && wave->getWidthInBits() > 1 ? wave : nullptr;
}

std::optional<quint32> BusEditing::SelectedBus() const
{
    const std::lock_guard lock(panel->getRefreshMutex());
    const QList<CfgObject *> selected = wavesCfg->SelectedObjects();
    if (selected.size() != 1 || !Bus(selected.first()->getObjectId()))
        return {};
    return selected.first()->getObjectId();
}

void BusEditing::BusSplit()
{
    if (const std::optional<quint32> id = SelectedBus())
        Run(WavePanel::tr("Splitting bus..."), RefreshBusSplit,
            [&](SdfIntf::Percent *progress, bool &written) {
                WaveCfg *bus = Bus(*id);
                return bus ? WavesCfgAction::SplitBus(wavesCfg, bus, progress, written) : -1;
            });
}

void BusEditing::BusSwap()
{
    if (const std::optional<quint32> id = SelectedBus())
        Run(WavePanel::tr("Swapping bus..."), RefreshWavesSwapped,
            [&](SdfIntf::Percent *progress, bool &written) {
                WaveCfg *bus = Bus(*id);
                return bus ? WavesCfgAction::SwapBus(wavesCfg, bus, progress, written) : -1;
            });
}

void BusEditing::BusExpand(quint32 rowId)
{
    Run(WavePanel::tr("Expanding bus..."), RefreshBusExpanded,
        [&](SdfIntf::Percent *progress, bool &written) {
            WaveCfg *bus = Bus(rowId);
            if (!bus)
                return -1;
            const bool expanded = bus->getExpanded();
            bus->setExpanded(!expanded);
            const int result = WavesCfgAction::ExpandBus(wavesCfg, bus, progress, written);
            if (result != 0)
                bus->setExpanded(expanded);
            return result;
        });
}

void BusEditing::BusCreate()
{
    QList<quint32> ids;
    QStringList names;
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        for (const WaveCfg *wave : wavesCfg->SelectedWaves()) {
            if (wave->getWidthInBits() != 1)
                continue;
            ids.append(wave->getObjectId());
            names.append(wave->getName());
        }
    }
    if (ids.size() < 2)
        return;
    const auto *settings = KorvanPersistentSettings::GetInstance();
    if (!settings->getShowBusSignalOrderDialog())
        return Create(ids, ProposeBus(names, settings->getBusSignalOrder()));
    ShowDialog(panel, [=, this] {
        auto *dialog = new CreateBusDialog(names, panel);
        QObject::connect(dialog, &QDialog::accepted, panel, [=, this] {
            ContinueLater(panel, [=, this, bus = dialog->getBus()] { Create(ids, bus); });
        });
        return dialog;
    });
}

void BusEditing::Create(const QList<quint32> &rowIds, const BusProposal &bus)
{
    static const QRegularExpression withRange(R"(\[\d+(\.\.|:)\d+\]$)");
    QString name = bus.busName;
    if (!withRange.match(name).hasMatch())
        name += QString("[%1..0]").arg(rowIds.size() - 1);
    Run(WavePanel::tr("Creating bus..."), RefreshBusCreated, [&](SdfIntf::Percent *progress, bool &written) {
        QList<WaveCfg *> bits;
        for (const int place : bus.signalOrder) {
            auto *bit = AsWave(wavesCfg->Object(rowIds[place]));
            if (!bit)
                return -1;
            bits.append(bit);
        }
        return WavesCfgAction::CreateBus(wavesCfg, bits, name, progress, written);
    });
}
