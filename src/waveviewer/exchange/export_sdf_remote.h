#pragma once

#include "waveviewer/exchange/export_sdf.h"

class SdfFileRemote;
class VantelIntf;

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
    const QString database;
    std::atomic<bool> running = false;
};
