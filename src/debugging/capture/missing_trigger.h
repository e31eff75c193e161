#pragma once

#include <QSet>
#include <QString>

class MainAppCfgDB;

/// Why a capture of this unit would wait for ever, as it is set up; empty when it needn't, or has gone. The
/// running units are those that can trigger meanwhile.
QString WhyNoTrigger(const MainAppCfgDB &project, int captureUnitIndex, const QSet<int> &runningUnits);
