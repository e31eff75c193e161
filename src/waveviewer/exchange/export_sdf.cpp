#include "waveviewer/exchange/export_sdf.h"

#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/exchange/export_sdf_local.h"
#include "waveviewer/exchange/export_sdf_remote.h"
#include "waveviewer/model/waves_cfg.h"

#include <QSet>

namespace
{

/// The signals that the user chose, some perhaps more than once.
QList<quint32> ChosenSignals(const SdfIntf &sdfIntf, const WavesCfg &wavesCfg, ExportSignals choice)
{
    QList<quint32> ids;
    if (choice == ExportSignals::All) {
        for (const SignalInfo *signal : sdfIntf.GetSignalInfoList())
            ids.append(signal->getId());
        return ids;
    }
    for (const WaveCfg *wave :
         choice == ExportSignals::Visible ? wavesCfg.VisibleWaves() : wavesCfg.SelectedWaves())
        ids.append(wave->getSignalId());
    return ids;
}

} // namespace

std::unique_ptr<ExportSdf> ExportSdf::New(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, const ExportCfg &cfg)
{
    const SdfAccess held(sdfIntf); // another thread may be about to load another database
    if (const auto *remote = dynamic_cast<const SdfFileRemote *>(sdfIntf->Source()))
        return std::make_unique<ExportSdfRemote>(sdfIntf, wavesCfg, cfg, *remote);
    return std::make_unique<ExportSdfLocal>(sdfIntf, wavesCfg, cfg);
}

ExportSdf::ExportSdf(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, const ExportCfg &cfg)
    : sdfIntf(sdfIntf), cfg(cfg)
{
    QSet<quint32> seen;
    for (const quint32 id :
         cfg.signalIds ? *cfg.signalIds : ChosenSignals(*sdfIntf, *wavesCfg, cfg.signalChoice)) {
        const SignalInfo *signal = sdfIntf->GetSignalInfo(id);
        if (signal && !seen.contains(id))
            signalList.push_back({id, SdfIntf::OwnName(*signal), signal->getWidthInBits()});
        seen.insert(id);
    }
}

bool ExportSdf::CheckRanges()
{
    const qint64 lastSample = qint64(sdfIntf->GetNrOfSamples()) - 1;
    for (const ExRange &range : cfg.ranges) {
        if (range.getStart() < 0)
            problem = tr("The selected samples start before the first one. Captures are counted from 1.");
        else if (range.Last() > lastSample)
            problem =
                tr("The selected samples are exceeding the last sample number, which is %1.").arg(lastSample);
    }
    if (!problem.isEmpty())
        ZemMsgBox::critical(nullptr, tr("Range Error"), problem);
    return problem.isEmpty();
}

int ExportSdf::Exec(bool &aborted)
{
    int result = 0;
    aborted = false;
    Run([&] { result = Work(aborted); });
    return result;
}
