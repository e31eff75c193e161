#include "vendortool/hdl/probe_pins.h"

#include "config/captureunits/cfg_db_data_group.h"

#include <QRegularExpression>

/// Bit 0 of data[7..4] is data[4]. A fixed-point number has bits below 0.
static QStringList BitNames(const CfgDBRuvir &probe)
{
    static const QRegularExpression range(R"(\[(-?\d+)\.\.(-?\d+)\]\z)");
    const QRegularExpressionMatch bounds =
        probe.Name().contains("..") ? range.match(probe.Name()) : QRegularExpressionMatch();
    if (!bounds.hasMatch() && probe.Width() == 1)
        return {probe.Name()};

    const QString bus = probe.Name().left(bounds.capturedStart()) + '[';
    const qint64 first = bounds.captured(2).toInt();
    const int step = bounds.captured(1).toInt() < first ? -1 : 1;
    QStringList names;
    for (int bit = 0; bit < probe.Width(); ++bit)
        names += bus + QString::number(first + step * bit) + ']';
    return names;
}

QList<ProbePin> ProbePins(const CfgDBDataGroup &group, int unitTriggerWidth)
{
    QList<ProbePin> pins;
    for (const bool triggers : {true, false}) {
        for (const CfgDBCaptureUnitSignal *signal : group.AllProbes()) {
            if (triggers ? !signal->IsTrigger() : !signal->IsDataOnly())
                continue;
            int bit = 0;
            for (const QString &net : BitNames(*signal->Ruvir())) {
                const int place = int(pins.size());
                const bool onTrigger = place < unitTriggerWidth;
                pins.append({signal, bit++, net, onTrigger, onTrigger ? place : place - unitTriggerWidth});
            }
        }
    }
    return pins;
}
