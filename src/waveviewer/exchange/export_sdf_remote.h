#pragma once

#include "signaldb/sdf_file.h"
#include "waveviewer/exchange/export_sdf.h"

/// Has the appliance write the file from the signal database that it keeps, and fetches it.
class ExportSdfRemote : public ExportSdf
{
public:
    ExportSdfRemote(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, const ExportCfg &cfg,
                    const SdfFileRemote &source);

    void Abort() override;

private:
    int Work(bool &aborted) override;
    QString RangeText() const;

    VantelIntf *const vantelIntf;
    const SdfFileRemote database;
    std::atomic<bool> running = false;
};
