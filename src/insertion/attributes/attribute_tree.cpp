#include "insertion/attributes/attribute_tree.h"

#include "foundation/results/return_messages.h"
#include "foundation/text/bus_name.h"
#include "foundation/text/natural_sort.h"
#include "insertion/netlist/net.h"

#include <QMap>
#include <QSet>

namespace
{
constexpr int maxCaptureUnits = 16;

template <class Item>
Item &FindOrAppend(QList<Item> &items, int id)
{
    const auto found = std::ranges::find(items, id, &Item::id);
    return found != items.end() ? *found : items.emplaceBack(Item{id});
}

/// Joins the bits from the first on, as long as their numbers rise by one. The width tells how many.
AttribRuvir MakeBus(const AttribRuvir *first, const AttribRuvir *end)
{
    QString base;
    int low = 0;
    if (!BusTools::IsBitFromBus(first->path, &base, &low))
        return *first;
    AttribRuvir bus = *first;
    for (const AttribRuvir *next = first + 1; next != end; ++next, ++bus.width) {
        QString nextBase;
        int bit = 0;
        if (!BusTools::IsBitFromBus(next->path, &nextBase, &bit) || nextBase != base ||
            bit - low != bus.width)
            break;
        if (bus.kind != AttribRuvir::KindMixedBus)
            bus.kind = next->clock == first->clock ? AttribRuvir::KindBus : AttribRuvir::KindMixedBus;
    }
    if (bus.kind == AttribRuvir::KindMixedBus)
        bus.clock.clear();
    bus.path = Bus::MakeBus(base, low + (bus.width - 1), low);
    return bus;
}
} // namespace

void AttibDG::AddProbes(const QStringList &nets)
{
    QSet<QString> known;
    for (const AttribRuvir &probe : std::as_const(probes))
        known += probe.path;
    for (const QString &net : nets) {
        if (!known.contains(net))
            probes.append({AttribRuvir::KindBit, net});
        known += net;
    }
}

void AttibDG::MakeBusses()
{
    std::ranges::sort(probes, SortCriteria::SortByName, &AttribRuvir::path);
    QList<AttribRuvir> joined;
    for (qsizetype i = 0; i < probes.size(); i += joined.last().width)
        joined += MakeBus(probes.constData() + i, probes.constData() + probes.size());
    probes = joined;
}

int AttibDG::SamplingWidth() const
{
    int width = 0;
    for (const AttribRuvir &probe : probes)
        width += probe.width;
    return width;
}

AttibDG &AttibCU::DataGroup(int groupId) { return FindOrAppend(dataGroups, groupId); }

AttibCU &AttributeTree::Unit(int unitId) { return FindOrAppend(captureUnits, unitId); }

void AttributeTree::DistributeProbes(int unitId)
{
    const auto found = std::ranges::find(captureUnits, unitId, &AttibCU::id);
    if (found == captureUnits.end())
        return;
    const AttibDG group = captureUnits.takeAt(found - captureUnits.begin()).dataGroups.value(0);
    QMap<QString, AttibCU> unitsByClock;
    for (const AttribRuvir &probe : group.probes) {
        AttibCU &unit = unitsByClock[probe.clock];
        unit.clock = probe.clock;
        unit.DataGroup(0).probes += probe;
    }
    captureUnits += unitsByClock.values();
}

ZemRes AttributeTree::SplitCaptureUnitsSizeBased()
{
    ZemRes result;
    for (qsizetype i = 0; i < captureUnits.size(); ++i) { // also through those that are inserted
        AttibCU &unit = captureUnits[i];
        if (unit.id != unassigned || unit.dataGroups.value(0).probes.size() <= maxSignals)
            continue;
        if (captureUnits.size() >= maxCaptureUnits) {
            result.AddErr(MessageCode::TooManyCaptureUnits,
                          ReturnMessages::GetInstance()->LongMsg(MessageCode::TooManyCaptureUnits),
                          ZemResErr::Warning, false, true);
            continue;
        }
        QList<AttribRuvir> &probes = unit.dataGroups.first().probes;
        const AttibCU rest{unassigned, unit.clock, {{0, probes.sliced(maxSignals)}}};
        probes.resize(maxSignals);
        captureUnits.insert(i + 1, rest);
    }
    return result;
}

void AttributeTree::ReIndex()
{
    for (int i = 0; i < captureUnits.size(); ++i)
        captureUnits[i].id = i;
}

void AttributeTree::MakeBusses()
{
    for (AttibCU &unit : captureUnits) {
        for (AttibDG &group : unit.dataGroups)
            group.MakeBusses();
    }
}

void AttributeTree::ForEachGroup(const std::function<void(int, int, const AttibDG &)> &visit) const
{
    for (int unit = 0; unit < captureUnits.size(); ++unit) {
        for (int group = 0; group < captureUnits[unit].dataGroups.size(); ++group)
            visit(unit, group, captureUnits[unit].dataGroups[group]);
    }
}

void AttributeTree::CheckErrors(AttributeFlowMessages &messages, ZemRes &result) const
{
    messages = {};
    ForEachGroup([&](int unit, int group, const AttibDG &contents) {
        if (contents.SamplingWidth() <= maxSignals)
            return;
        const QString text = QString("Data group %1 in capture unit %2 has %3 signals, which is more than "
                                     "the maximum of %4 signals.")
                                 .arg(group)
                                 .arg(unit)
                                 .arg(contents.SamplingWidth())
                                 .arg(maxSignals);
        result.AddErr(MessageCode::DataGroupTooWide, text, ZemResErr::Error, false, false);
        messages.AddMessage(unit, group, text, ZemResErr::Error);
    });
    ForEachGroup([&](int unit, int group, const AttibDG &contents) {
        const QString &clock = captureUnits[unit].clock;
        for (int position = 0; position < contents.probes.size(); ++position) {
            const AttribRuvir &probe = contents.probes[position];
            if (probe.clock == clock)
                continue;
            const QString text =
                QString("Ruvir '%1' in capture unit %2, data group %3, has clock '%4', but doesn "
                        "not match the capture unit clock '%5'.")
                    .arg(probe.path, QString::number(unit), QString::number(group), probe.clock, clock);
            result.AddErr(MessageCode::SeveralUnitClocks, text, ZemResErr::Error, false, false);
            messages.AddMessage(unit, group, position, text, ZemResErr::Error);
        }
    });
}

AttributeRuvirList AttributeTree::MakeList() const
{
    AttributeRuvirList rows;
    ForEachGroup([&](int unit, int, const AttibDG &group) {
        for (const AttribRuvir &probe : group.probes)
            rows.append({probe.path, probe.width, probe.clock, captureUnits[unit].id, group.id});
    });
    return rows;
}
