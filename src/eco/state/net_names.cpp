/*
 * Translates between bus names, such as d[7..4], and the names of single nets in pin order.
 * NetsFromRuvir takes a name apart, RuvirFromNets and GroupNets put names together, and the label
 * functions name pins by port and index.
 */
#include "eco/state/net_names.h"

#include "foundation/text/bus_name.h"
#include "vendortool/hdl/core_ports.h"

static QString BitName(const QString &bus, qint64 index) { return bus + '[' + QString::number(index) + ']'; }

QStringList NetsFromRuvir(const QString &name, int width)
{
    if (width == 1)
        return {name};
    const qsizetype open = name.lastIndexOf('[');
    const QStringList bounds = name.mid(open + 1, name.lastIndexOf(']') - open - 1).split("..");
    // The right bound is the first net: d[7..4] gives d[4] up to d[7], d[4..7] runs down from
    // d[7]. A name without brackets counts up from 0.
    const qint64 first = bounds.value(1).toInt();
    const int step = bounds.value(0).toInt() < first ? -1 : 1;
    const QString bus = name.left(open);
    QStringList nets;
    for (int bit = 0; bit < width; ++bit)
        nets += BitName(bus, first + step * bit);
    return nets;
}

QString RuvirFromNets(const QString &first, const QString &last)
{
    // d[4] and d[7] give d[7..4], which NetsFromRuvir takes apart in the same order.
    return first == last ? first : last.chopped(1) + ".." + first.mid(first.lastIndexOf('[') + 1);
}

QList<NetRun> GroupNets(const QStringList &nets)
{
    QList<NetRun> runs;
    for (qsizetype at = 0, count = 1; at < nets.size(); at += count, count = 1) {
        QString bus;
        int first = 0;
        // Only indices that rise by one form a run: d[0], d[1], d[3] gives a run of two and a
        // single net.
        if (BusTools::IsBitFromBus(nets[at], &bus, &first) && nets[at] == BitName(bus, first)) {
            while (at + count < nets.size() && nets[at + count] == BitName(bus, first + count))
                ++count;
        }
        QStringList bits = nets.sliced(at, count);
        NetRun run;
        if (count == 1 || !BusTools::MakeBus(bits, run.name, run.bits))
            run = {nets[at], bits};
        runs += run;
    }
    return runs;
}

bool IsGroundNet(const QString &name) { return name.contains(u"GND_net") || name.contains(u"const0"); }

bool SameNet(const QString &a, const QString &b) { return a == b || (IsGroundNet(a) && IsGroundNet(b)); }

QString MakePinLabel(int cu, int dg, int offset, int triggerWidth)
{
    const bool trigger = offset < triggerWidth;
    return BitName(ProbePortName(cu, dg, trigger), trigger ? offset : offset - triggerWidth);
}

QString MakeGroundLabel(int cu, int dg, int offset, int width, int triggerWidth)
{
    // The first bit decides the input for the whole run, so a run must not cross the border. With
    // trigger width 8, offset 8 and width 4 give [3..0].
    const bool trigger = offset < triggerWidth;
    const int first = trigger ? offset : offset - triggerWidth;
    const QString bus = GroundedPortName(cu, dg, trigger);
    return width == 1 ? BitName(bus, first) : bus + QString("[%1..%2]").arg(first + width - 1).arg(first);
}
