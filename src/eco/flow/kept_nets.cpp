#include "eco/flow/kept_nets.h"

#include "config/main_app_cfg_db.h"
#include "eco/state/net_names.h"
#include "vendortool/links/tcl_text.h"

QList<QStringList> KeptNets(const MainAppCfgDB &cfg, const CoreId &core)
{
    const MainAppCfgArchive *const record = cfg.Archives()->OfCore(core);
    QList<QStringList> nets;
    for (const QString &group : SplitTclList(record ? record->Nets() : QString())) {
        const QStringList runs = SplitTclList(group);
        nets.emplaceBack();
        for (qsizetype i = 0; i + 1 < runs.size(); i += 2)
            nets.last() += NetsFromRuvir(runs[i], runs[i + 1].toInt());
    }
    return nets;
}

void KeepNets(MainAppCfgDB &cfg, const CoreId &core, const QList<QStringList> &nets)
{
    QStringList groups;
    for (const QStringList &group : nets) {
        QStringList runs;
        for (const NetRun &run : GroupNets(group))
            runs << run.name << QString::number(run.bits.size());
        groups += TclListItems(runs);
    }
    cfg.States().RecordToEdit(core).SetNets(TclListItems(groups));
}
