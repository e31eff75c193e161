/*
 * Carries out one change on the edited probes. Run finds the data group, checks the selected rows
 * and hands over to a helper, while the resets copy from the reference instead. Joining, splitting
 * and moving keep the total width, so the probes still cover the same pins. Disconnected bits have
 * no name until ConnectNets gives them nets or GroundUnconnectedProbes a ground label.
 */
#include "eco/state/eco_operation.h"

#include "eco/state/eco_error.h"
#include "eco/state/net_names.h"
#include "foundation/results/message_code.h"

#include <algorithm>
#include <QObject>

namespace
{

using Probes = QList<EcoItemRuvir>;

/// Joins free neighbours of one type, in all pairs that begin at the first row or before the last.
void MergeDisconnectedProbes(Probes &probes, int first, int last)
{
    Probes merged;
    for (const EcoItemRuvir &probe : std::as_const(probes)) {
        // Counts in the list being built, so it stands still while neighbours are swallowed: free
        // rows 2 to 4 of one type, with widths 1, 2 and 4, end up as one of width 7. A single
        // selected row gives an empty range and joins nothing.
        const qsizetype before = merged.size() - 1;
        if (before >= first && before < last && probe.state == EcoItemRuvir::Disconnected &&
            merged.last().state == probe.state && merged.last().type == probe.type)
            merged.last().width += probe.width;
        else
            merged += probe;
    }
    probes = merged;
}

void DisconnectProbes(Probes &probes, const QList<int> &rows)
{
    for (const int row : rows) {
        probes[row].state = EcoItemRuvir::Disconnected;
        probes[row].name.clear();
    }
    // Joining comes last, as it shifts the row numbers that the loop uses.
    MergeDisconnectedProbes(probes, rows.first(), rows.last());
}

/// Brings the rows together at the first of them. The probes in between move to other pins.
void ConsolidateDisconnectedProbes(EcoItemDataGroup &group, int cu, int dg, const QList<int> &rows)
{
    // Works because the rows rise: moving a later row up leaves those behind it in place. Rows 1,
    // 3 and 5 end at 1, 2 and 3.
    for (qsizetype i = 1; i < rows.size(); ++i)
        group.probes.move(rows[i], rows.first() + i);
    MergeDisconnectedProbes(group.probes, rows.first(), rows.last());

    const int triggerWidth = group.NrOfTriggerNets();
    int offset = 0;
    for (EcoItemRuvir &probe : group.probes) {
        // A ground label carries its pin index, so it is made anew where the probe has moved;
        // elsewhere the name stays.
        if (probe.offset != offset && IsGroundNet(probe.name)) // it is named after its pins
            probe.name = MakeGroundLabel(cu, dg, offset, probe.width, triggerWidth);
        probe.offset = offset;
        offset += probe.width;
    }
}

ZemRes CheckFit(const EcoSelectedNetlistNets &nets, const EcoItemRuvir &probe)
{
    QString cells;
    qint64 count = 0;
    for (const EcoSelectedNet &net : nets) {
        if (net.isCell)
            cells += "\n\t" + net.name;
        count += net.width;
    }
    if (!cells.isEmpty())
        return EcoError(
            MessageCode::CellsNotAssignable, Shown::InBox,
            QObject::tr("Cells can not be assigned to available nets.\n\nFound following cells:") + cells);
    if (count > probe.width)
        return EcoError(MessageCode::TooManyNetsSelected, Shown::InBox,
                        QObject::tr("Too many nets selected for the available space.\n\n"
                                    "Selected net count : %1\nAvailable space : %2")
                            .arg(count)
                            .arg(probe.width));
    return {};
}

ZemRes ConnectNets(Probes &probes, int row, const EcoSelectedNetlistNets &nets)
{
    if (row < 0 || row >= probes.size() || nets.isEmpty())
        return {};
    // Checked before anything is written, so a misfit leaves the probes as they were.
    if (ZemRes misfit = CheckFit(nets, probes[row]); misfit.HasError())
        return misfit;

    // What remains of the row after each net. With offset 8 and width 16, nets of 8 and 4 land at
    // 8 and 16, and a rest of 4 stays at 20.
    EcoItemRuvir rest = probes[row];
    rest.name.clear();
    Probes connected;
    for (const EcoSelectedNet &net : nets) {
        connected.append({net.name, rest.type, net.width, rest.offset, EcoItemRuvir::Reconnected});
        rest.offset += net.width;
        rest.width -= net.width;
    }
    if (rest.width > 0)
        connected += rest;
    probes = probes.first(row) + connected + probes.sliced(row + 1);
    return {};
}

void GroundUnconnectedProbes(EcoItems &items)
{
    for (const auto &[cu, dg] : items.DataGroups()) {
        EcoItemDataGroup &group = *items.GetDataGroup(cu, dg);
        const int triggerWidth = group.NrOfTriggerNets();
        for (EcoItemRuvir &probe : group.probes) {
            if (probe.state != EcoItemRuvir::Disconnected)
                continue;
            probe.name = MakeGroundLabel(cu, dg, probe.offset, probe.width, triggerWidth);
            // Grounded counts as connected, so AllNetsConnected accepts these probes from now on.
            probe.state = EcoItemRuvir::Grounded;
        }
    }
}

} // namespace

ZemRes EcoOperation::Run(EcoItems &items, const EcoItems &reference) const
{
    EcoItemDataGroup *const group = items.GetDataGroup(captureUnit, dataGroup);
    const QList<int> &rows = ecoSelectedIndices;
    // The rows rise, so checking the first and the last bounds them all.
    const bool hasRows = group && !rows.isEmpty() && rows.first() >= 0 && rows.last() < group->probes.size();
    switch (type) {
    case None:
        break;
    case Disconnect:
        if (hasRows)
            DisconnectProbes(group->probes, rows);
        break;
    case Consolidate:
        if (hasRows)
            ConsolidateDisconnectedProbes(*group, captureUnit, dataGroup, rows);
        break;
    case Connect:
        return group ? ConnectNets(group->probes, ecoCurrentIndex, netlistNets) : ZemRes();
    case ConnectPendingNets:
        GroundUnconnectedProbes(items);
        break;
    case ResetAll:
        items = reference;
        break;
    case ResetDataGroup:
        // Both sides must have the group, or nothing is copied.
        if (const EcoItemDataGroup *source = reference.GetDataGroup(captureUnit, dataGroup); source && group)
            *group = *source;
        break;
    }
    return {};
}
