#include "waveviewer/model/waves_cfg_read.h"

#include <QSet>

namespace
{

/// Whether the wave's signal is still the one that it was made for.
bool Fits(const WaveCfg &wave, const SdfIntf &sdfIntf)
{
    const SignalInfo *signal = sdfIntf.GetSignalInfo(wave.getSignalId());
    return signal && signal->getWidthInBits() == wave.getWidthInBits() &&
           (signal->getName() == wave.getSdfName() || !SdfIntf::IsCaptured(*signal));
}

} // namespace

int WavesCfgRead::Run(SdfIntf::Percent *progress)
{
    problem = WavesCfg::tr("can't be read");
    if (const int result = wavesCfg->ReadCfg(); result != 0)
        return result;
    problem = WavesCfg::tr("needs buses that can't be made");
    bool changed = false;
    if (const int result = MakeBusEdits(progress, changed); result != 0)
        return result;

    problem = WavesCfg::tr("shows signals that are gone");
    if (DropStrangers(changed)) { // the user may want them back when the database is the old one again
        if (wavesCfg->AllWaves().isEmpty())
            return -1; // the groups that are left were made for another design
        wavesCfg->SetCfgFileAside(problem);
    }
    TakeSdfNames();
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
        return wave && !Fits(*wave, *sdfIntf);
    };
    retire(wavesCfg->getHiddenWaves()->TakeWaves(isStranger));
    bool rowsLeft = retire(wavesCfg->TakeChildren(isStranger));
    ForEachRow(*wavesCfg, true, [&](CfgObject *row) { rowsLeft |= retire(row->TakeChildren(isStranger)); });
    return rowsLeft;
}

/// A bus edit that was made again may have named its results anew. No wave stays without a name.
void WavesCfgRead::TakeSdfNames()
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    const auto takeName = [sdfIntf = wavesCfg->getSdfIntf()](CfgObject *row) {
        if (auto *wave = AsWave(row)) {
            wave->setSdfName(sdfIntf->GetSignalInfo(wave->getSignalId())->getName());
            if (wave->getName().isEmpty())
                wave->setName(wave->getSdfName());
        }
    };
    ForEachRow(*wavesCfg, true, takeName);
    ForEachRow(*wavesCfg->getHiddenWaves(), true, takeName);
}
