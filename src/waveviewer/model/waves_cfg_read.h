#pragma once

#include "waveviewer/model/waves_cfg.h"

/// Reads the stored waves configuration and makes it and the open database agree.
///
/// The database may have been made anew since: the bus edits are made again, and rows of signals that are
/// gone or have become others leave. Reading a second time changes nothing.
class WavesCfgRead
{
public:
    explicit WavesCfgRead(WavesCfg *wavesCfg) : wavesCfg(wavesCfg) {}

    /// 0 when the configuration is laid out; else call WavesCfg::UpdateFromSdf(). Progress may be null.
    int Run(SdfIntf::Percent *progress);
    /// After a failure, for that call.
    QString Problem() const { return problem; }

private:
    int MakeBusEdits(SdfIntf::Percent *progress, bool &changed);
    /// Whether any rows left.
    bool DropStrangers(bool &changed);
    void FollowSignals();

    WavesCfg *wavesCfg;
    QString problem;
};
