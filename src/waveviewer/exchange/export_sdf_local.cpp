#include "waveviewer/exchange/export_sdf_local.h"

#include "waveviewer/exchange/value_changes.h"
#include "waveviewer/model/sdf_intf.h"

#include <algorithm>

ExportSdfLocal::ExportSdfLocal(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, const ExportCfg &cfg)
    : ExportSdf(sdfIntf, wavesCfg, cfg), chosenFrom(Database())
{
}

std::tuple<QString, quint64, quint64> ExportSdfLocal::Database() const
{
    return {sdfIntf->GetFileName(), sdfIntf->GetNrOfSamples(), sdfIntf->GetNrOfCaptures()};
}

bool ExportSdfLocal::FitsDatabase() const
{
    const auto isThere = [this](const ExImSignal &signal) {
        const SignalInfo *info = sdfIntf->GetSignalInfo(signal.id);
        return info && SdfIntf::OwnName(*info) == signal.name && info->getWidthInBits() == signal.width;
    };
    return Database() == chosenFrom && std::ranges::all_of(signalList, isThere);
}

int ExportSdfLocal::Work(bool &aborted)
{
    const SdfAccess held(sdfIntf);
    if (!FitsDatabase()) {
        problem = tr("Another signal database was loaded meanwhile.");
        emit Log(problem, ZemLog::Error);
        return ExImFileIntf::CannotCreate;
    }
    for (const ExRange &range : cfg.ranges)
        nrOfSamples += quint64(range.Count());

    file = ExImFileIntf::New({cfg.fileFormat, cfg.radix, cfg.outputFolder, cfg.fileName,
                              sdfIntf->GetSamplingFrequency(), signalList});
    if (const int result = file->Open(); result != ExImFileIntf::Written)
        return Refused(result);
    for (const ExRange &range : cfg.ranges)
        if (!abortRequested && problem.isEmpty())
            ExportRange(range);
    if (!problem.isEmpty()) {
        file.reset(); // and with it what was written
        return unreadable;
    }
    aborted = abortRequested;
    const int result = file->Close(exported, aborted);
    return result == ExImFileIntf::Written ? result : Refused(result);
}

int ExportSdfLocal::Refused(int result)
{
    problem = file->Problem();
    emit Log(problem, ZemLog::Error);
    return result;
}

/// The samples are numbered over all ranges.
void ExportSdfLocal::ExportRange(const ExRange &range)
{
    const auto firstSample = quint64(range.getStart());
    const quint64 firstPosition = exported;
    exported += quint64(range.Count());

    // Between two changes a table of all samples repeats its line.
    const bool repeating = exportFormats[int(cfg.fileFormat)].everySample;
    quint64 position = firstPosition;
    bool goOn = true;
    const auto repeatUntil = [&](quint64 end) {
        while (repeating && goOn && position < end)
            goOn = WriteSample(position++, {});
    };

    std::vector<quint32> ids;
    for (const ExImSignal &signal : signalList)
        ids.push_back(signal.id);
    ValueChanges changes(sdfIntf, ids, firstSample, quint64(range.Last()));
    while (goOn && changes.Next()) {
        const quint64 changed = firstPosition + changes.Sample() - firstSample;
        repeatUntil(changed);
        if (goOn)
            goOn = WriteSample(changed, changes.Changes());
        position = changed + 1;
    }
    problem = changes.ReadError();
    if (problem.isEmpty())
        repeatUntil(exported);
}

bool ExportSdfLocal::WriteSample(quint64 position, const std::vector<ValueChange> &changes)
{
    if (!file->Write(position, changes))
        return false;
    if (const int now = int(100.0 * double(position + 1) / double(nrOfSamples)); now != percent) {
        percent = now;
        emit Progress(percent);
    }
    return !abortRequested;
}
