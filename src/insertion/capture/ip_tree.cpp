#include "insertion/capture/ip_tree.h"

#include "foundation/results/message_code.h"
#include "foundation/widgets/zem_msg_box.h"
#include "insertion/capture/ip_tree_item.h"

#include <QMenu>

IPTree::IPTree(QWidget *parent) : QTreeWidget(parent)
{
    setHeaderHidden(true);
    setIndentation(16);
    setRootIsDecorated(false); // the groups are always in sight
    // The rows' widgets let the selection through.
    setStyleSheet("QTreeWidget { outline: none; } #IPTreeItem { background-color: transparent; }");
    InsertRow(invisibleRootItem(), 0, AddRow);

    auto *menu = new QMenu(this);
    menu->addAction(tr("Delete"), this, &IPTree::RemoveCurrent);
    setContextMenuPolicy(Qt::CustomContextMenu);
    connect(this, &QWidget::customContextMenuRequested, menu, [menu] { menu->popup(QCursor::pos()); });
}

void IPTree::ResetCfg()
{
    core = nullptr;
    if (confirmation)
        confirmation->reject();
    LineEditingCancelled();
    while (topLevelItemCount() > 1) {
        // While the tree is hidden, it would keep the widgets of rows that go together with their parent.
        qDeleteAll(topLevelItem(0)->takeChildren());
        delete topLevelItem(0);
    }
    setCurrentItem(nullptr);
}

void IPTree::SetCfg(CfgDBCoreInsertion *coreInsertion)
{
    ResetCfg();
    core = coreInsertion;
    const int count = core->CaptureUnits()->NrOfCaptureUnits();
    for (int position = 0; position < count; ++position)
        InsertCaptureUnitRow(position);
    emit NrOfCaptureUnitsChanged(count);
}

CfgDBCaptureUnit *IPTree::UnitOf(Row *row) const
{
    if (!core || !row)
        return nullptr;
    return core->CaptureUnits()->CaptureUnitByIndex(PositionOf(row->parent() ? row->parent() : row));
}

CfgDBDataGroup *IPTree::GroupOf(Row *row) const
{
    CfgDBCaptureUnit *const unit = UnitOf(row);
    return unit && row->parent() ? unit->DataGroupByIndex(PositionOf(row)) : nullptr;
}

QString IPTree::NameOf(Row *row) const
{
    if (const CfgDBDataGroup *group = GroupOf(row))
        return group->Name();
    return UnitOf(row) && !row->parent() ? UnitOf(row)->Name() : QString();
}

IPTree::Row *IPTree::CurrentCaptureUnit() const
{
    Row *const row = currentItem() ? currentItem() : topLevelItem(0);
    Row *const unitRow = row->parent() ? row->parent() : row;
    return IsAddRow(unitRow) ? nullptr : unitRow;
}

IPTree::Row *IPTree::InsertRow(Row *parent, int position, RowType type)
{
    auto *row = new Row(type);
    parent->insertChild(position, row);
    ShowRow(row);
    return row;
}

IPTree::Row *IPTree::InsertCaptureUnitRow(int position)
{
    Row *const row = InsertRow(invisibleRootItem(), position, NamedRow);
    for (int group = 0; group < UnitOf(row)->NrOfDataGroups(); ++group)
        InsertRow(row, group, NamedRow);
    if (core->IpType() != CfgDBCoreInsertion::ExtendedWidthIp)
        InsertRow(row, row->childCount(), AddRow);
    row->setExpanded(true);
    return row;
}

void IPTree::ShowRow(Row *row)
{
    auto *widget = new IPTreeItem(row->parent() ? IPTreeItem::DataGroupRow : IPTreeItem::CaptureUnitRow,
                                  IsAddRow(row), this);
    if (!IsAddRow(row))
        widget->SetText(NameOf(row));
    // The icon lies in the row, so the press on it has made the row current.
    connect(widget, &IPTreeItem::Remove, this, &IPTree::RemoveCurrent);
    row->setSizeHint(0, widget->minimumSize());
    setItemWidget(row, 0, widget);
}

void IPTree::EnterCaptureUnit(int captureUnitNr)
{
    Row *const row = topLevelItem(captureUnitNr - 1);
    if (!currentItem() || CurrentCaptureUnit() != row)
        setCurrentItem(row);
}

void IPTree::selectionChanged(const QItemSelection &selected, const QItemSelection &deselected)
{
    QTreeWidget::selectionChanged(selected, deselected);
    if (!core || changing)
        return;
    if (selectionModel()->hasSelection())
        Announce();
    else
        setCurrentItem(topLevelItem(0), 0, QItemSelectionModel::ClearAndSelect);
}

void IPTree::Announce()
{
    Row *const row = selectedItems().value(0);
    if (!UnitOf(row))
        return;
    const int captureUnitNr = UnitOf(row)->Index() + 1;
    const int dataGroupNr = GroupOf(row) ? PositionOf(row) + 1 : 0;
    emit CaptureUnitSelected(captureUnitNr);
    if (dataGroupNr > 0)
        emit DataGroupSelected(captureUnitNr, dataGroupNr);
}

/// Rows and project are out of step in the middle of a change, so the selection is announced at its end.
void IPTree::Change(const std::function<void()> &work)
{
    changing = true;
    work();
    scrollToItem(currentItem());
    emit NrOfCaptureUnitsChanged(core->CaptureUnits()->NrOfCaptureUnits());
    Announce();
    changing = false;
    emit CfgUpdated();
}

void IPTree::UpdateWidgets(CfgDBCoreInsertion::IpTypes type)
{
    LineEditingCancelled();
    if (!core)
        return;
    Change([&] {
        for (int position = 0; position < topLevelItemCount() - 1; ++position) {
            Row *const unitRow = topLevelItem(position);
            const bool hasAddRow = IsAddRow(unitRow->child(unitRow->childCount() - 1));
            if (type == CfgDBCoreInsertion::StandardIp && !hasAddRow)
                InsertRow(unitRow, unitRow->childCount(), AddRow);
            if (type != CfgDBCoreInsertion::ExtendedWidthIp)
                continue;
            while (UnitOf(unitRow)->NrOfDataGroups() > 1)
                Remove(unitRow->child(UnitOf(unitRow)->NrOfDataGroups() - 1));
            if (hasAddRow)
                delete unitRow->child(unitRow->childCount() - 1);
        }
    });
}

void IPTree::SetNrOfDataGroups(int count)
{
    LineEditingCancelled();
    Row *const unitRow = CurrentCaptureUnit();
    const CfgDBCaptureUnit *const unit = UnitOf(unitRow);
    if (!unit || count < 1 || count > CfgDBCaptureUnit::maxDataGroups)
        return;
    Change([&] {
        while (unit->NrOfDataGroups() < count)
            AppendDataGroup(unitRow, tr("Data Group %1").arg(unit->NrOfDataGroups() + 1));
        while (unit->NrOfDataGroups() > count)
            Remove(unitRow->child(unit->NrOfDataGroups() - 1));
    });
}

IPTree::Row *IPTree::AppendDataGroup(Row *unitRow, const QString &name)
{
    CfgDBCaptureUnit *const unit = UnitOf(unitRow);
    unit->AddDataGroup()->SetName(name);
    return InsertRow(unitRow, unit->NrOfDataGroups() - 1, NamedRow);
}

/// The last unit or group is current afterwards, also when there was no room for another.
int IPTree::AddItem(Row *addRow, const QString &name)
{
    Row *const unitRow = addRow->parent();
    const int count = PositionOf(addRow);
    if (count >= (unitRow ? CfgDBCaptureUnit::maxDataGroups : maxCaptureUnits)) {
        Change([&] { setCurrentItem(unitRow ? unitRow->child(count - 1) : topLevelItem(count - 1)); });
        if (unitRow)
            ZemMsgBox::warning(this, tr("Maximum Number of Data Groups Reached"),
                               tr("The maximum number of data groups has been reached.\n"
                                  "Consider removing one data group."));
        else
            ZemMsgBox::warning(this, tr("Maximum Number of Capture Units Reached"),
                               tr("The maximum number of capture units has been reached.\n"
                                  "Consider removing one capure unit."));
        return unitRow ? MessageCode::TooManyDataGroups : MessageCode::TooManyCaptureUnits;
    }
    Change([&] {
        if (unitRow)
            return setCurrentItem(AppendDataGroup(unitRow, name));
        CfgDBCaptureUnit *const unit = core->CaptureUnits()->AddCaptureUnit(true);
        unit->SetName(name);
        unit->CheckMinNrOfPipes();
        unit->UpdateNrOfProbes();
        setCurrentItem(InsertCaptureUnitRow(count));
    });
    return 0;
}

int IPTree::SetName(Row *row, const QString &name)
{
    if (!core || !row)
        return -1;
    if (IsAddRow(row))
        return AddItem(row, name);
    Change([&] {
        if (CfgDBDataGroup *group = GroupOf(row))
            group->SetName(name);
        else
            UnitOf(row)->SetName(name);
        ShowRow(row);
    });
    return 0;
}

bool IPTree::IsLastOfItsKind(Row *row) const
{
    return (row->parent() ? UnitOf(row)->NrOfDataGroups() : core->CaptureUnits()->NrOfCaptureUnits()) == 1;
}

/// Part of a change. Another unit or group of the kind remains.
void IPTree::Remove(Row *row)
{
    if (confirmation) // a script has come first
        confirmation->reject();
    CfgDBCaptureUnit *const unit = UnitOf(row);
    const CfgDBDataGroup *const group = GroupOf(row);
    emit AboutToRemove(unit, group);
    if (!group) {
        core->CaptureUnits()->RemoveCaptureUnit(unit);
        delete row;
        return setCurrentItem(topLevelItem(0), 0, QItemSelectionModel::ClearAndSelect);
    }
    const int position = PositionOf(row);
    if (row == currentItem())
        setCurrentItem(row->parent()->child(position + (position + 1 < unit->NrOfDataGroups() ? 1 : -1)));
    unit->RemoveDataGroup(group);
    unit->UpdateNrOfProbes();
    delete row;
}
