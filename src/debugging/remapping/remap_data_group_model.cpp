#include "debugging/remapping/remap_data_group_model.h"

#include "config/captureunits/probe_port_name.h"
#include "config/captureunits/remap_update_cfg.h"
#include "debugging/remapping/edited_probes.h"
#include "vendortool/hdl/probe_pins.h"

RemapDataGroupModel::RemapDataGroupModel(EditedProbes &cfg, int captureUnitIndex, int dataGroupIndex)
    : cfg(cfg), unitIndex(captureUnitIndex), groupIndex(dataGroupIndex),
      group(*cfg.coreInsertion.CaptureUnits()->CaptureUnitByIndex(unitIndex)->DataGroupByIndex(groupIndex))
{
    CountOffsets();
}

const CfgDBCaptureUnitSignal &RemapDataGroupModel::Signal(int row) const { return *group.Ruvir(row); }

QString RemapDataGroupModel::Name(int row) const { return Signal(row).Ruvir()->Name(); }

int RemapDataGroupModel::Width(int row) const { return Signal(row).Ruvir()->Width(); }

void RemapDataGroupModel::CountOffsets()
{
    offsets = {0};
    for (int row = 0; row < group.NrOfProbes(); ++row)
        offsets += offsets.last() + Width(row);
}

int RemapDataGroupModel::ObstaclesToBus(const QList<int> &rows) const
{
    const auto any = [&](auto fits) { return std::ranges::any_of(rows, fits); };
    int obstacles = 0;
    if (any([this](int row) { return Width(row) > 1; }))
        obstacles |= HoldsBus;
    if (any([this](int row) { return Signal(row).IsDataOnly(); }) &&
        any([this](int row) { return Signal(row).IsTrigger(); }))
        obstacles |= MixedKinds;
    if (rows.last() - rows.first() >= rows.size())
        obstacles |= NotAdjacent;
    return obstacles;
}

/// The new rows are there for what the first old one was there for.
void RemapDataGroupModel::ReplaceRows(int firstRow, int count, const QStringList &names, int width)
{
    const CfgDBCaptureUnitSignal first = Signal(firstRow);
    const auto make = cfg.netlistFlow ? &RemapUpdateCfg::MakeSignal : &RemapUpdateCfg::MakeOwnSignal;
    for (int i = 0; i < count; ++i)
        group.RemoveRuvir(firstRow);
    for (const QString &name : names) {
        auto signal = make(cfg.probes, {name, width, first.IsTrigger()});
        signal->SetIsData(first.IsData());
        group.InsertRuvir(firstRow++, std::move(signal));
    }
}

void RemapDataGroupModel::MakeBus(int firstRow, int count, const QString &name)
{
    beginResetModel();
    ReplaceRows(firstRow, count, {name}, count);
    CountOffsets();
    endResetModel();
}

void RemapDataGroupModel::SplitBuses(const QList<int> &rows)
{
    beginResetModel();
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
        ReplaceRows(*row, 1, BitNames(Name(*row), Width(*row)), 1);
    }
    CountOffsets();
    endResetModel();
}

void RemapDataGroupModel::Rename(int row, const QString &name)
{
    cfg.probes.Rename(Signal(row).Ruvir()->Id(), name);
    emit dataChanged(index(row, NameColumn), index(row, NameColumn));
}

QStringList RemapDataGroupModel::GenericNames(int row) const
{
    const bool trigger = Signal(row).IsTrigger();
    int pin = 0; // the core has a port for the triggers, and one for the other probes
    for (int above = 0; above < row; ++above)
        pin += Signal(above).IsTrigger() == trigger ? Width(above) : 0;
    QStringList names;
    for (int bit = 0; bit < Width(row); ++bit)
        names += ProbePortName(unitIndex, groupIndex, trigger) + QString("[%1]").arg(pin + bit);
    return names;
}

void RemapDataGroupModel::Restore(const QList<int> &rows)
{
    beginResetModel();
    QList<int> buses;
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
        const int id = Signal(*row).Ruvir()->Id();
        const QStringList names = GenericNames(*row);
        if (names.size() == 1) {
            cfg.probes.Rename(id, names.first());
        } else {
            buses += id;
            ReplaceRows(*row, 1, names, 1);
        }
    }
    CountOffsets();
    endResetModel();

    QList<int> used;
    cfg.coreInsertion.CaptureUnits()->AllRuvirIds(used);
    for (const int id : buses) {
        if (!used.contains(id))
            cfg.probes.TakeRuvir(id);
    }
}

int RemapDataGroupModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : group.NrOfProbes();
}

QVariant RemapDataGroupModel::data(const QModelIndex &index, int role) const
{
    const int row = index.row();
    if (index.column() == NameColumn)
        return role == Qt::DisplayRole || role == Qt::EditRole ? Name(row) : QVariant();
    if (role == Qt::TextAlignmentRole)
        return Qt::AlignCenter;
    if (role != Qt::DisplayRole)
        return {};
    if (index.column() == TypeColumn)
        return Signal(row).IsTrigger() ? tr("Trigger") : tr("Data");
    return index.column() == OffsetColumn ? offsets[row] : Width(row);
}

QVariant RemapDataGroupModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (role != Qt::DisplayRole)
        return {};
    if (orientation == Qt::Vertical)
        return section; // from 0, as scripts count
    return QStringList{tr("Type"), tr("Offset"), tr("Name"), tr("Width")}.value(section);
}

Qt::ItemFlags RemapDataGroupModel::flags(const QModelIndex &index) const
{
    return QAbstractTableModel::flags(index).setFlag(Qt::ItemIsEditable, index.column() == NameColumn);
}

bool RemapDataGroupModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (role != Qt::EditRole || index.column() != NameColumn)
        return false;
    Rename(index.row(), value.toString());
    return true;
}
