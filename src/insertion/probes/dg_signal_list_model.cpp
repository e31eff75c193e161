/*
 * Serves the signals of a data group to the view, fetching them from the group on each call. As
 * nothing is copied, signals added, removed or moved in the group must be followed by
 * UpdateSignals, which resets the model. ToggleTrigger is the one method that writes: it checks
 * the unit's limit, flips the flag, has the group update its probes and reports the changed cell.
 */
#include "insertion/probes/dg_signal_list_model.h"

#include "config/captureunits/cfg_db_capture_unit.h"
#include "foundation/widgets/zem_msg_box.h"

void DgSignalListModel::UpdateSignals(CfgDBCaptureUnit *newUnit, CfgDBDataGroup *newGroup)
{
    group = nullptr; // it may be gone, and views ask until the reset begins
    beginResetModel();
    unit = newUnit;
    group = newGroup;
    endResetModel();
}

CfgDBCaptureUnitSignal *DgSignalListModel::SignalAt(int row) const
{
    return group ? group->Ruvir(row) : nullptr;
}

bool DgSignalListModel::ToggleTrigger(int row)
{
    CfgDBCaptureUnitSignal *const signal = SignalAt(row);
    if (!signal)
        return false;
    const CfgDBRuvir &probe = *signal->Ruvir();
    // The limit counts probes, not signals: with 12 in use and a maximum of 16, a signal of width
    // 8 would need 20 and is refused. Switching a trigger off skips the check.
    if (!signal->IsTrigger() && probe.Width() + group->NrOfTriggerProbes() > unit->MaxNrOfTriggers()) {
        ZemMsgBox::warning(nullptr,
                           tr("Adding signal '%1' to the triggers would exceed the maximum of %2 triggers.")
                               .arg(probe.Name(), QString::number(unit->MaxNrOfTriggers())));
        return false;
    }
    signal->SetIsTrigger(!signal->IsTrigger());
    group->UpdateProbesFromSignalList();
    emit dataChanged(index(row, Trigger), index(row, Trigger));
    return true;
}

int DgSignalListModel::rowCount(const QModelIndex &parent) const
{
    // A cell has no rows below it, as the table is flat.
    return group && !parent.isValid() ? group->NrOfProbes() : 0;
}

QVariant DgSignalListModel::data(const QModelIndex &index, int role) const
{
    const CfgDBCaptureUnitSignal *const signal = SignalAt(index.row());
    if (signal && index.column() == Name && (role == Qt::DisplayRole || role == Qt::ToolTipRole))
        return signal->Ruvir()->Name();
    // The check columns answer this role alone. DgSignalDelegate relies on that to tell them from
    // names.
    if (signal && index.column() != Name && role == Qt::EditRole)
        return int((index.column() == Data ? signal->IsData() : signal->IsTrigger()) ? Qt::Checked
                                                                                     : Qt::Unchecked);
    return {};
}

QVariant DgSignalListModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Horizontal && role == Qt::DisplayRole)
        return QStringList{tr("Signal Names"), tr("Data"), tr("Trigger")}.value(section);
    return role == Qt::TextAlignmentRole ? int(Qt::AlignHCenter) : QVariant();
}
