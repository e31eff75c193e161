#include "waveviewer/interaction/wave_editing.h"

#include "waveviewer/actions/user_actions.h"
#include "waveviewer/dialogs/analog_wave_cfg.h"
#include "waveviewer/dialogs/rename_dialog.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/interaction/panel_dialog.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/text_width.h"

#include <QClipboard>
#include <QColorDialog>
#include <QGuiApplication>
#include <QInputDialog>

namespace
{

QString Tr(const char *text) { return QCoreApplication::translate("WavePanel", text); }

void AskForText(WavePanel *panel, const QString &title, const QString &label,
                const std::function<void(const QString &)> &answered)
{
    ShowDialog(panel, [=] {
        auto *dialog = new QInputDialog(panel);
        dialog->setWindowTitle(title);
        dialog->setLabelText(label);
        dialog->resize(500, 0);
        QObject::connect(dialog, &QInputDialog::textValueSelected, panel,
                         [=](const QString &text) { ContinueLater(panel, [=] { answered(text); }); });
        return dialog;
    });
}

} // namespace

WaveEditing::WaveEditing(WavePanel *panel) : panel(panel), wavesCfg(panel->GetWavesCfg()), reorder(wavesCfg)
{
}

void WaveEditing::Change(RefreshFlags refresh, const std::function<void()> &change)
{
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        change();
        wavesCfg->UpdateVerticalOffsets(); // the mouse may be there before the refresh
    }
    wavesCfg->StoreCfg(false);
    panel->Refresh(refresh);
}

QList<quint32> WaveEditing::SelectedIds() const
{
    const std::lock_guard lock(panel->getRefreshMutex());
    QList<quint32> ids;
    for (const CfgObject *row : wavesCfg->SelectedObjects())
        ids.append(row->getObjectId());
    return ids;
}

QList<CfgObject *> WaveEditing::Rows(const QList<quint32> &rowIds) const
{
    QList<CfgObject *> rows;
    for (const quint32 id : rowIds)
        if (CfgObject *row = wavesCfg->Object(id))
            rows.append(row);
    return rows;
}

void WaveEditing::Remember(bool move)
{
    const std::lock_guard lock(panel->getRefreshMutex());
    reorder.SetSelectObjects(wavesCfg->SelectedObjects(), move);
}

void WaveEditing::WavePaste()
{
    Change(RefreshWavesMoved, [this] {
        if (CfgObject *target = wavesCfg->SelectedObjects().value(0))
            reorder.PasteSelectedObjects(target, false);
    });
}

void WaveEditing::WaveDelete()
{
    Change(RefreshWavesMoved, [this] { reorder.Delete(wavesCfg->SelectedObjects()); });
}

void WaveEditing::SwapSignals()
{
    Change(RefreshWavesSwapped, [this] { reorder.SwapObjects(wavesCfg->SelectedObjects()); });
}

void WaveEditing::WaveMakeGroup()
{
    const QList<quint32> selected = SelectedIds();
    if (selected.isEmpty())
        return;
    AskForText(panel, Tr("Make Group"), Tr("Please enter a group name:"), [=, this](const QString &name) {
        Change(RefreshGroups, [&] { reorder.MakeGroup(name, Rows(selected)); });
    });
}

void WaveEditing::WaveSplitGroup()
{
    Change(RefreshGroups, [this] {
        if (auto *group = dynamic_cast<GroupCfg *>(wavesCfg->SelectedObjects().value(0)))
            reorder.SplitGroup(group);
    });
}

void WaveEditing::AddSeparator()
{
    const QList<quint32> selected = SelectedIds();
    if (selected.isEmpty())
        return;
    AskForText(
        panel, Tr("Add Separator"), Tr("Please enter a separator name:"), [=, this](const QString &name) {
            if (!name.isEmpty())
                Change(RefreshSeparatorAdded, [&] { reorder.AddSeparator(name, Rows(selected).value(0)); });
        });
}

void WaveEditing::CopyTexts(bool names, bool values)
{
    QString text;
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        SdfIntf *sdfIntf = panel->GetSdfIntf();
        const std::optional<quint64> marker = panel->GetMarkers()->GetCurrentSample();
        const bool hasValues = values && marker && sdfIntf->IsInitialised();
        for (const CfgObject *row : wavesCfg->SelectedObjects()) {
            const auto *wave = AsWave(row);
            QStringList line;
            if (names)
                line.append(VisibleName(row->getName(), wavesCfg->getShortSignalNames()));
            // Read anew: what rows out of view had last belongs to another place of the marker.
            const QString value = hasValues && wave ? ValueAt(sdfIntf, *wave, *marker) : QString();
            if (!value.isEmpty())
                line.append(value);
            text += line.join(", ") + '\n';
        }
    }
    if (!text.isEmpty())
        RunInGuiThread([&] { QGuiApplication::clipboard()->setText(text); });
}

void WaveEditing::WaveRenameDialog(std::optional<quint32> rowId)
{
    const std::lock_guard lock(panel->getRefreshMutex());
    const CfgObject *row = rowId ? wavesCfg->Object(*rowId) : nullptr;
    if (!row)
        return;
    const auto *wave = AsWave(row);
    const auto rename = [this, id = row->getObjectId()](const QString &name) {
        ContinueLater(panel, [=, this] {
            Change(RefreshWaveRenamed, [&] {
                for (CfgObject *row : Rows({id}))
                    if (!name.isEmpty() || !AsWave(row)) // no wave goes without a name
                        row->setName(name);
            });
        });
    };
    ShowDialog(panel, [=, this, name = row->getName(), ownName = wave ? wave->getSdfName() : QString()] {
        auto *dialog = new RenameDialog(panel);
        dialog->setWindowTitle(Tr("Rename Signal"));
        dialog->setLabelText(Tr("New signal name:"));
        dialog->setTextValue(name);
        dialog->setActionText(Tr("Reset to Default"));
        dialog->setActionVisible(!ownName.isEmpty());
        QObject::connect(dialog, &QDialog::accepted, panel, [=] { rename(dialog->textValue()); });
        QObject::connect(dialog, &RenameDialog::ActionClicked, panel, [=] { rename(ownName); });
        return dialog;
    });
}

void WaveEditing::WaveSetHeight()
{
    const std::lock_guard lock(panel->getRefreshMutex());
    const QList<quint32> selected = SelectedIds();
    if (selected.isEmpty())
        return;
    const int height = selected.size() == 1 ? int(Rows(selected).first()->getHeight()) : 18;
    ShowDialog(panel, [=, this] {
        auto *dialog = new QInputDialog(panel);
        dialog->setWindowTitle(Tr("Set Height"));
        dialog->setLabelText(Tr("New item height:"));
        dialog->setInputMode(QInputDialog::IntInput);
        dialog->setIntRange(0, 9999);
        dialog->setIntValue(height);
        QObject::connect(dialog, &QInputDialog::intValueSelected, panel, [=, this](int chosen) {
            ContinueLater(panel, [=, this] {
                Change(RefreshWaveHeight, [&] {
                    for (CfgObject *row : Rows(selected))
                        row->setHeight(quint32(chosen));
                });
            });
        });
        return dialog;
    });
}

void WaveEditing::SetColor(ColorKind kind)
{
    const std::lock_guard lock(panel->getRefreshMutex());
    const CfgObject *row = wavesCfg->SelectedObjects().value(0);
    const WaveCfg *wave = wavesCfg->SelectedWaves().value(0);
    if (!row || (!wave && (kind == ColorKind::Value || kind == ColorKind::Wave)))
        return;
    const auto apply = [this, kind, selected = SelectedIds()](const QColor &name, const QColor &value,
                                                              const QColor &line) {
        Change(RefreshColors, [&] {
            for (CfgObject *row : Rows(selected)) {
                auto *wave = AsWave(row);
                if (kind != ColorKind::Value && kind != ColorKind::Wave)
                    row->setNameColor(name);
                if (wave && kind != ColorKind::Name && kind != ColorKind::Wave)
                    wave->setValueColor(value);
                if (wave && kind != ColorKind::Name && kind != ColorKind::Value)
                    wave->setWaveColor(line);
            }
        });
    };
    if (kind == ColorKind::Default)
        return apply(Qt::white, Qt::white, KorvanPersistentSettings::GetInstance()->getDefaultWaveColor());

    const QColor now = !wave || kind == ColorKind::Name ? row->getNameColor()
                       : kind == ColorKind::Value       ? wave->getValueColor()
                                                        : wave->getWaveColor();
    ShowDialog(panel, [=, this] {
        auto *dialog = new QColorDialog(now, panel);
        QObject::connect(dialog, &QColorDialog::colorSelected, panel, [=, this](const QColor &color) {
            ContinueLater(panel, [=] { apply(color, color, color); });
        });
        return dialog;
    });
}

void WaveEditing::SetRadix(ValueRadix radix)
{
    Change(RefreshRadix, [&] {
        for (WaveCfg *wave : wavesCfg->SelectedWaves())
            wave->setRadix(radix);
    });
}

void WaveEditing::ShowLiteral()
{
    Change(RefreshFormat, [this] {
        for (WaveCfg *wave : wavesCfg->SelectedWaves()) {
            wave->setAnalog(false);
            wave->setHeight(KorvanPersistentSettings::GetInstance()->getDefaultWaveHeight());
        }
    });
}

void WaveEditing::ShowAnalog()
{
    const std::lock_guard lock(panel->getRefreshMutex());
    QList<AnalogWave> waves;
    QList<quint32> ids;
    for (const WaveCfg *wave : wavesCfg->SelectedWaves()) {
        waves.append(
            {wave->getWidthInBits(), wave->AnalogRadix(), wave->getHeight(), wave->getCfgAnalogWave()});
        ids.append(wave->getObjectId());
    }
    if (waves.isEmpty())
        return;
    if (std::ranges::any_of(waves, [](const AnalogWave &wave) { return wave.widthInBits > 64; }))
        return ShowMessage(panel, QMessageBox::Information, Tr("Size Error"),
                           Tr("Analog buses are limited to 64 bits."));

    const auto apply = [this, ids, waves](const QList<AnalogWave> &chosen) {
        Change(RefreshFormat, [&] {
            for (qsizetype i = 0; i < ids.size(); ++i) {
                auto *wave = AsWave(wavesCfg->Object(ids[i]));
                if (!wave)
                    continue;
                wave->setAnalog(true);
                // That of a fixed range may be another one, and is for the values only when it is chosen.
                if (chosen[i].range.rangeAutomatic || chosen[i].radix != waves[i].radix)
                    wave->setRadix(chosen[i].radix);
                wave->setHeight(chosen[i].height);
                wave->setCfgAnalogWave(chosen[i].range);
            }
        });
    };
    ShowDialog(panel, [=, this] {
        auto *dialog = new AnalogWaveCfg(waves, panel);
        QObject::connect(dialog, &QDialog::accepted, panel, [=, this] {
            ContinueLater(panel, [=, chosen = dialog->Waves()] { apply(chosen); });
        });
        return dialog;
    });
}

void WaveEditing::ToggleShortLongSignalName()
{
    Change(RefreshVerticalScroll,
           [this] { wavesCfg->setShortSignalNames(!wavesCfg->getShortSignalNames()); });
}
