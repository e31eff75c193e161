#pragma once

#include <QStringList>

struct CoreId;
class MainAppCfgDB;

// In the RTL flow, and after a renaming, only a design tells which nets a core's probes are. It may have lost
// that when it is needed: so the core's record keeps it.

/// By data group and pin. Empty while the record doesn't know.
QList<QStringList> KeptNets(const MainAppCfgDB &cfg, const CoreId &core);
void KeepNets(MainAppCfgDB &cfg, const CoreId &core, const QList<QStringList> &nets);
