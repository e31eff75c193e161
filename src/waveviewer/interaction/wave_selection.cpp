#include "waveviewer/interaction/wave_selection.h"

#include "waveviewer/display/wave_panel.h"

#include <algorithm>

namespace
{

/// Also the rows in folded groups, but not the bits of folded buses.
void AppendSearched(const CfgObject &around, QList<CfgObject *> &rows)
{
    for (const std::unique_ptr<CfgObject> &row : around.getChildren()) {
        rows.append(row.get());
        if (row->getExpanded() || row->getObjectType() == CfgObject::Group)
            AppendSearched(*row, rows);
    }
}

} // namespace

WaveSelection::WaveSelection(WavePanel *panel) : panel(panel), wavesCfg(panel->GetWavesCfg()) {}

void WaveSelection::Select(std::optional<quint32> rowId, Qt::KeyboardModifiers modifiers)
{
    modifiers &= ~Qt::KeypadModifier;
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        CfgObject *row = rowId ? wavesCfg->Object(*rowId) : nullptr;
        if (modifiers == Qt::NoModifier) {
            SelectOnly(row);
        } else if (modifiers == Qt::ShiftModifier && row) {
            SelectRange(row);
        } else if (modifiers == Qt::ControlModifier && row) {
            row->setSelected(!row->getSelected());
            anchor = row->getSelected() ? rowId : std::nullopt;
        }
    }
    panel->Refresh(RefreshSelection);
}

void WaveSelection::SelectOnly(const CfgObject *row)
{
    for (CfgObject *other : wavesCfg->Objects())
        other->setSelected(other == row);
    if (row)
        anchor = row->getObjectId();
}

void WaveSelection::SelectRange(const CfgObject *end)
{
    const CfgObject *start = anchor ? wavesCfg->Object(*anchor) : nullptr;
    if (!start)
        return SelectOnly(end);
    bool inside = false;
    for (CfgObject *row : wavesCfg->Objects()) {
        const bool isEnd = row == start || row == end;
        row->setSelected(inside || isEnd);
        if (isEnd && start != end)
            inside = !inside;
    }
}

void WaveSelection::Add(quint32 rowId)
{
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        if (CfgObject *row = wavesCfg->Object(rowId))
            row->setSelected(true);
        anchor = rowId;
    }
    panel->Refresh(RefreshSelection);
}

std::optional<quint32> WaveSelection::Current() const
{
    const std::lock_guard lock(panel->getRefreshMutex());
    const CfgObject *last = anchor ? wavesCfg->Object(*anchor) : nullptr;
    if (last && last->getSelected())
        return anchor;
    const CfgObject *first = wavesCfg->SelectedObjects().value(0);
    return first ? std::optional(first->getObjectId()) : std::nullopt;
}

void WaveSelection::SelectAll()
{
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        for (CfgObject *row : wavesCfg->Objects())
            row->setSelected(true);
    }
    panel->Refresh(RefreshSelectAll);
}

void WaveSelection::SelectNeighbour(bool up, Qt::KeyboardModifiers modifiers)
{
    const std::lock_guard lock(panel->getRefreshMutex());
    const QList<CfgObject *> rows = wavesCfg->Objects();
    const QList<CfgObject *> selected = wavesCfg->SelectedObjects();
    if (selected.isEmpty())
        return;
    const qsizetype neighbour = up ? rows.indexOf(selected.first()) - 1 : rows.indexOf(selected.last()) + 1;
    if (neighbour < 0 || neighbour >= rows.size())
        return;
    Select(rows[neighbour]->getObjectId(), modifiers);
    panel->MakeVisible(rows[neighbour]);
}

bool WaveSelection::Find(const QString &text, bool forward)
{
    const CfgFind::FindSignalCfg options = wavesCfg->getCfgFind()->FindSignal();
    const auto matches = [&](const CfgObject *row) {
        const auto caseSensitivity = options.matchCase ? Qt::CaseSensitive : Qt::CaseInsensitive;
        return row->getObjectType() == CfgObject::Wave &&
               (options.matchWholeWord ? row->getName().compare(text, caseSensitivity) == 0
                                       : row->getName().contains(text, caseSensitivity));
    };

    const std::lock_guard lock(panel->getRefreshMutex());
    QList<CfgObject *> rows;
    AppendSearched(*wavesCfg, rows);
    const qsizetype count = rows.size();
    const auto start = std::ranges::find(rows, anchor, &CfgObject::getObjectId);
    qsizetype place = start != rows.end() ? start - rows.begin() : forward ? -1 : count;
    const CfgObject *found = nullptr;
    for (qsizetype step = 0; step < count && !found; ++step) {
        place += forward ? 1 : -1;
        if (place < 0 || place >= count) {
            if (!options.wrapAround)
                break;
            place = forward ? 0 : count - 1;
        }
        if (matches(rows[place]))
            found = rows[place];
    }
    if (found)
        Unfold(found);
    SelectOnly(found);
    if (found)
        panel->MakeVisible(found);
    panel->Refresh(RefreshSelection);
    return found;
}

/// What is around the row, so that it can be seen.
void WaveSelection::Unfold(const CfgObject *row)
{
    bool changed = false;
    for (CfgObject *around = row->getParent(); around != wavesCfg; around = around->getParent()) {
        changed |= !around->getExpanded();
        around->setExpanded(true);
    }
    if (!changed)
        return;
    wavesCfg->UpdateObjects();
    wavesCfg->StoreCfg(false);
}
