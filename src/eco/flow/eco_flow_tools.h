#pragma once

#include "foundation/results/zem_res.h"

#include <QStringList>

class VivadoIntf;

/// Clears MARK_DEBUG and DONT_TOUCH on all segments of the nets: the tool changes no net that has them.
ZemRes RemoveDontTouch(VivadoIntf &link, const QStringList &nets);
