#include "insertion/capture/ip_tree.h"

// What scripts do in the tree. They make the same changes as the user, without an edit or a question.

/// As one word of a Tcl list.
static QString Quoted(QString name) { return '"' + name.replace('"', "\\\"") + '"'; }

IPTree::Row *IPTree::FindCaptureUnit(const QString &name)
{
    LineEditingFinished();
    return core ? topLevelItem(core->CaptureUnits()->CaptureUnitIndexByName(name)) : nullptr;
}

IPTree::Row *IPTree::FindDataGroup(const QString &name)
{
    LineEditingFinished();
    Row *const unitRow = CurrentCaptureUnit();
    return UnitOf(unitRow) ? unitRow->child(UnitOf(unitRow)->DataGroupByName(name)) : nullptr;
}

int IPTree::Select(Row *row)
{
    if (!row)
        return -1;
    setCurrentItem(row, 0, QItemSelectionModel::ClearAndSelect);
    return 0;
}

int IPTree::RemoveUnasked(Row *row)
{
    if (!row || IsLastOfItsKind(row))
        return -1;
    Change([&] { Remove(row); });
    return 0;
}

int IPTree::AddCaptureUnit(const QString &name)
{
    LineEditingFinished();
    return SetName(topLevelItem(topLevelItemCount() - 1), name);
}

int IPTree::RemoveCaptureUnit(const QString &name) { return RemoveUnasked(FindCaptureUnit(name)); }

int IPTree::SelectCaptureUnit(const QString &name) { return Select(FindCaptureUnit(name)); }

int IPTree::AddDataGroup(const QString &name)
{
    LineEditingFinished();
    const Row *const unitRow = CurrentCaptureUnit();
    Row *const lastRow = unitRow ? unitRow->child(unitRow->childCount() - 1) : nullptr;
    return IsAddRow(lastRow) ? SetName(lastRow, name) : -1;
}

int IPTree::RemoveDataGroup(const QString &name) { return RemoveUnasked(FindDataGroup(name)); }

int IPTree::SelectDataGroup(const QString &name) { return Select(FindDataGroup(name)); }

int IPTree::SetCurrentName(const QString &name)
{
    LineEditingFinished();
    return SetName(currentItem(), name);
}

int IPTree::GetCurrentName(QString &name)
{
    LineEditingFinished();
    name = NameOf(currentItem());
    return 0;
}

QString IPTree::GetAllCaptureUnits()
{
    LineEditingFinished();
    QStringList names;
    for (int position = 0; position < topLevelItemCount() - 1; ++position)
        names += Quoted(NameOf(topLevelItem(position)));
    return names.join(' ');
}

QString IPTree::GetAllDataGroups()
{
    LineEditingFinished();
    const CfgDBCaptureUnit *const unit = UnitOf(CurrentCaptureUnit());
    QStringList names;
    for (int position = 0; unit && position < unit->NrOfDataGroups(); ++position)
        names += Quoted(unit->DataGroupByIndex(position)->Name());
    return names.join(' ');
}

bool IPTree::IsCaptureUnitSelected(bool orAddRow)
{
    LineEditingFinished();
    const Row *const row = currentItem();
    return row && !row->parent() && (orAddRow || !IsAddRow(row));
}

bool IPTree::IsDataGroupSelected(bool orAddRow)
{
    LineEditingFinished();
    const Row *const row = currentItem();
    return row && row->parent() && (orAddRow || !IsAddRow(row));
}
