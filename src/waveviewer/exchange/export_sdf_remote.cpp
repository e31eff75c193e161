#include "waveviewer/exchange/export_sdf_remote.h"

#include "capturetypes/vantel_intf.h"

#include <algorithm>

ExportSdfRemote::ExportSdfRemote(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, const ExportCfg &cfg,
                                 const SdfFileRemote &source)
    : ExportSdf(sdfIntf, wavesCfg, cfg), vantelIntf(source.getVantelIntf()), database(source)
{
    connect(vantelIntf, &VantelIntf::SdfExportProgress, this, &ExportSdf::Progress);
}

void ExportSdfRemote::Abort()
{
    ExchangeJob::Abort();
    if (running)
        vantelIntf->SdfExportAbort();
}

QString ExportSdfRemote::RangeText() const
{
    QStringList texts;
    for (const ExRange &range : cfg.ranges)
        texts.append(range.SingleValue()
                         ? QString::number(range.getStart())
                         : QStringLiteral("%1-%2").arg(range.getStart()).arg(range.getStop()));
    return texts.join(',');
}

int ExportSdfRemote::Work(bool &aborted)
{
    QList<int> ids;
    for (const ExImSignal &signal : signalList)
        ids.append(int(signal.id));
    // The ranges number samples, whatever the user typed.
    const auto rangeType = cfg.allSamples ? ExportRangeType::AllSamples : ExportRangeType::Samples;

    const QString file = ExImFileIntf::ExportFileName(cfg.outputFolder, cfg.fileName, cfg.fileFormat);
    ZemRes result;
    running = true;
    aborted = abortRequested;
    if (!aborted)
        result = database.Told(vantelIntf->SdfExport(database.NameOfCapture(), file, rangeType, RangeText(),
                                                     cfg.signalChoice, ids, cfg.fileFormat, cfg.radix,
                                                     &aborted));
    running = false;
    if (abortRequested && result.HasError()) { // the abort has cut it off
        aborted = true;
        return 0;
    }

    int code = 0;
    bool failed = false;
    ZemRes reasons; // those that the download has logged, too
    for (qsizetype i = 0; i < result.ErrCount(); ++i) {
        const ZemResErr &entry = result.ErrAt(i);
        failed = failed || entry.getSeverity() >= ZemResErr::Warning;
        if (entry.getErr() != 0)
            code = entry.getErr();
        reasons.AddErr(ZemResErr(entry.getErr(), entry.getErrMsg(), entry.getSeverity(), false, false));
    }
    if (!failed)
        return 0;
    problem = reasons.getErrMsgs(false);
    if (code == ZemErrCodes::CaptureReplaced)
        return unreadable;
    if (const QString unreported = result.getErrMsgs(true); !unreported.isEmpty())
        emit Log(unreported, ZemLog::Error, false);
    return code == 0 ? -1 : code;
}
