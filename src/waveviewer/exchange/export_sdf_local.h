#pragma once

#include "waveviewer/exchange/export_sdf.h"

/// Reads the signal database and writes the file itself.
class ExportSdfLocal : public ExportSdf
{
public:
    ExportSdfLocal(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, const ExportCfg &cfg);

private:
    int Work(bool &aborted) override;
    /// What the choices count on: the name of the open database, its samples and its captures.
    std::tuple<QString, quint64, quint64> Database() const;
    /// Whether that and the signals are still there. The database may have got a bus meanwhile, or been
    /// captured again.
    bool FitsDatabase() const;
    /// Says why the file can't be written, and returns the result.
    int Refused(int result);
    void ExportRange(const ExRange &range);
    /// False when the export shall end.
    bool WriteSample(quint64 position, const std::vector<ValueChange> &changes);

    const std::tuple<QString, quint64, quint64> chosenFrom;
    std::unique_ptr<ExImFileIntf> file;
    quint64 exported = 0; // samples of the ranges that are done
    quint64 nrOfSamples = 0;
    int percent = 0;
};
