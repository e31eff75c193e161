#pragma once

#include "waveviewer/exchange/export_sdf.h"

/// Reads the signal database and writes the file itself.
class ExportSdfLocal : public ExportSdf
{
public:
    using ExportSdf::ExportSdf;

private:
    int Work(bool &aborted) override;
    /// Says why the file can't be written, and returns the result.
    int Refused(int result);
    void ExportRange(const ExRange &range);
    /// False when the export shall end.
    bool WriteSample(quint64 position, const std::vector<ValueChange> &changes);

    std::unique_ptr<ExImFileIntf> file;
    quint64 exported = 0; // samples of the ranges that are done
    quint64 nrOfSamples = 0;
    int percent = 0;
};
