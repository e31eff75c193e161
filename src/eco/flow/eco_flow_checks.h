#pragma once

#include "eco/state/eco_items.h"
#include "foundation/results/zem_res.h"

#include <QSet>

class EcoCore;
class VivadoIntf;

/// Asks the design for the net on each pin of a data group. A net has a name on every level that it passes:
/// it gets the one that `expected` has for the pin, else one that the project knows, else that of its driver.
/// Pins that are open or tied to 0 get ground labels.
ZemRes NetlistGetProbedNets(EcoCore &core, const EcoItems &expected, int cu, int dg, QStringList &nets);
/// Those of the names that are nets of the design.
QSet<QString> NetsAmong(VivadoIntf &link, const QStringList &names);
/// Adds what each of these nets is called in the design without its debug cores: a way up to a core that only
/// an insertion or an ECO has made goes by the name at its driver.
ZemRes OwnNamesOfNets(VivadoIntf &link, const QStringList &nets, QHash<QString, QString> &names);
