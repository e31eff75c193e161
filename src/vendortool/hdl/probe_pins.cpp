#include "vendortool/hdl/probe_pins.h"

#include "config/captureunits/cfg_db_data_group.h"

#include <QRegularExpression>

QStringList BitNames(const QString &probe, int width)
{
    // A fixed-point number has bits below 0.
    static const QRegularExpression range(R"(\[(-?\d+)\.\.(-?\d+)\]\z)");
    const QRegularExpressionMatch bounds =
        probe.contains("..") ? range.match(probe) : QRegularExpressionMatch();
    if (!bounds.hasMatch() && width == 1)
        return {probe};

    const QString bus = probe.left(bounds.capturedStart()) + '[';
    const qint64 first = bounds.captured(2).toInt();
    const int step = bounds.captured(1).toInt() < first ? -1 : 1;
    QStringList names;
    for (int bit = 0; bit < width; ++bit)
        names += bus + QString::number(first + step * bit) + ']';
    return names;
}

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
