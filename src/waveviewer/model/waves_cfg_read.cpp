#include "waveviewer/model/waves_cfg_read.h"

#include <QSet>

int WavesCfgRead::Run(SdfIntf::Percent *progress)
{
    problem = WavesCfg::tr("can't be read");
    bool changed = false;
    if (const int result = wavesCfg->ReadCfg(&changed); result != 0)
        return result;
    problem = WavesCfg::tr("needs buses that can't be made");
    if (const int result = MakeBusEdits(progress, changed); result != 0)
        return result;

    problem = WavesCfg::tr("shows signals that are gone");
    if (DropStrangers(changed)) { // the user may want them back when the database is the old one again
        if (wavesCfg->AllWaves().isEmpty())
            return -1; // the groups that are left were made for another design
        wavesCfg->SetCfgFileAside(problem);
    }
    FollowSignals();
    changed |= wavesCfg->AddSdfSignals();
    wavesCfg->getSdfActionTree()->AddMadeBefore();
    wavesCfg->UpdateObjects();
    wavesCfg->UpdateObjectWidths();
    if (changed)
        wavesCfg->StoreCfg(true);
    return 0;
}

int WavesCfgRead::MakeBusEdits(SdfIntf::Percent *progress, bool &changed)
{
    SdfIntf *sdfIntf = wavesCfg->getSdfIntf();
    QSet<quint32> shown;
    for (const WaveCfg *wave : wavesCfg->AllWaves())
        shown.insert(wave->getSignalId());
    // What is hidden and gone can be made again when the user asks for it.
    wavesCfg->getSdfActionTree()->KeepNeeded([&](int id) {
        const auto signalId = quint32(id);
        return shown.contains(signalId) ||
               (wavesCfg->getHiddenWaves()->HasWave(signalId) && sdfIntf->GetSignalInfo(signalId));
    });
    return wavesCfg->getSdfActionTree()->Exec(progress, changed, [this](const QString &text) {
        emit wavesCfg->ShowProgressBusDialog(text, !text.isEmpty());
    });
}

bool WavesCfgRead::DropStrangers(bool &changed)
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    const SdfIntf *sdfIntf = wavesCfg->getSdfIntf();
    const auto retire = [&](CfgObjects rows) {
        const bool any = !rows.empty();
        changed |= any;
        wavesCfg->Retire(std::move(rows));
        return any;
    };
    const auto isStranger = [&](const CfgObject *object) {
        const auto *wave = AsWave(object);
        return wave && !sdfIntf->GetSignalInfo(wave->getSignalId());
    };
    retire(wavesCfg->getHiddenWaves()->TakeWaves(isStranger));
    bool rowsLeft = retire(wavesCfg->TakeChildren(isStranger));
    ForEachRow(*wavesCfg, true, [&](CfgObject *row) { rowsLeft |= retire(row->TakeChildren(isStranger)); });
    return rowsLeft;
}

/// They may have other names and widths by now. No wave stays without a name. Each row of a created bus has
/// the one that the user gave it; the bus itself has only one of them.
void WavesCfgRead::FollowSignals()
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    const auto follow = [sdfIntf = wavesCfg->getSdfIntf()](CfgObject *row) {
        if (auto *wave = AsWave(row)) {
            const SignalInfo *signal = sdfIntf->GetSignalInfo(wave->getSignalId());
            const QString name = wave->getName();
            SignalInfo former = *signal;
            former.setName(wave->getSdfName());
            wave->setSdfName(signal->getName());
            if (name == SdfIntf::OwnName(former)) // which tells a swapped bus from its source
                wave->setName(SdfIntf::OwnName(*signal));
            wave->setWidthInBits(signal->getWidthInBits());
            if (signal->getType() == SignalDefinition::CreatedBus)
                wave->setName(name);
            if (wave->getName().isEmpty())
                wave->setName(wave->getSdfName());
        }
    };
    ForEachRow(*wavesCfg, true, follow);
    ForEachRow(*wavesCfg->getHiddenWaves(), true, follow);
}
