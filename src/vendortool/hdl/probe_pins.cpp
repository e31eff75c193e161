#include "vendortool/hdl/probe_pins.h"

#include "config/captureunits/cfg_db_data_group.h"

QString BusName(const QStringList &bits)
{
    const QString &last = bits.last();
    const QString bus = last.chopped(1) + ".." + bits.first().mid(bits.first().lastIndexOf('[') + 1);
    return BitNames(bus, int(bits.size())) == bits ? bus
                                                   : bits.first() + QString("[%1..0]").arg(bits.size() - 1);
}

QList<ProbePin> ProbePins(const CfgDBDataGroup &group, int unitTriggerWidth)
{
    QList<ProbePin> pins;
    for (const bool triggers : {true, false}) {
        for (const CfgDBCaptureUnitSignal *signal : group.AllProbes()) {
            if (triggers ? !signal->IsTrigger() : !signal->IsDataOnly())
                continue;
            int bit = 0;
            for (const QString &net : BitNames(signal->Ruvir()->Name(), signal->Ruvir()->Width())) {
                const int place = int(pins.size());
                const bool onTrigger = place < unitTriggerWidth;
                pins.append({signal, bit++, net, onTrigger, onTrigger ? place : place - unitTriggerWidth});
            }
        }
    }
    return pins;
}
