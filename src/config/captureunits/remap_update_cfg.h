#pragma once

#include "config/captureunits/cfg_db_data_group.h"

/// Gives a data group of the RTL flow another list of probes. The dictionary gains the new ones and keeps the
/// old.
class RemapUpdateCfg
{
public:
    struct RuvirInfo {
        QString name;
        int width = 1;
        bool isTrigger = true;
    };

    RemapUpdateCfg(CfgDBProbesDictionary *dictionary, CfgDBDataGroup *dataGroup)
        : dictionary(dictionary), dataGroup(dataGroup)
    {
    }

    void SetNewRuvirCfg(const QList<RuvirInfo> &probes) { newProbes = probes; }
    /// Replaces the group's signals, but not the probes that keep place and name. All of them are data
    /// signals afterwards.
    void Run();

    /// A data signal for the dictionary's probe of this name and width, which is made when there is none.
    static std::unique_ptr<CfgDBCaptureUnitSignal> MakeSignal(CfgDBProbesDictionary &dictionary,
                                                              const RuvirInfo &probe);
    /// For a new probe, whatever others are called: in the RTL flow equal names mean no common net.
    static std::unique_ptr<CfgDBCaptureUnitSignal> MakeOwnSignal(CfgDBProbesDictionary &dictionary,
                                                                 const RuvirInfo &probe);

private:
    CfgDBProbesDictionary *dictionary;
    CfgDBDataGroup *dataGroup;
    QList<RuvirInfo> newProbes;
};
