#pragma once

#include "foundation/text/bus_name.h"

class CfgDBCaptureUnitSignal;
class CfgDBDataGroup;

/// One bit of a probe, and the pin of the debug core that it hangs on.
struct ProbePin {
    const CfgDBCaptureUnitSignal *signal;
    int bit;        // of the probe, from 0
    QString net;    // of that bit in the design
    bool onTrigger; // on the data group's Trig input, else on its Data input
    int pin;        // the bit of that input
};

/// The bus whose bits have these names; else one that is named after the first of them.
QString BusName(const QStringList &bits);

/// The bits of a data group in the order of their pins. The trigger probes come first. The data-only ones
/// fill the Trig pins that are left of the unit's NrOfTriggers(), and go on with the Data pins.
QList<ProbePin> ProbePins(const CfgDBDataGroup &group, int unitTriggerWidth);
