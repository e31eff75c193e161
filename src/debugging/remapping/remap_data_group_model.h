#pragma once

#include <QAbstractTableModel>

class CfgDBCaptureUnitSignal;
class CfgDBDataGroup;
struct EditedProbes;

/// The probes of a data group, a row for each, and the edits that group and name their bits anew. No edit
/// moves a bit.
class RemapDataGroupModel : public QAbstractTableModel
{
    Q_OBJECT

public:
    enum Column { TypeColumn, OffsetColumn, NameColumn, WidthColumn, NrOfColumns };
    /// What keeps some rows from becoming a bus.
    enum Obstacle { HoldsBus = 1, MixedKinds = 2, NotAdjacent = 4 };

    RemapDataGroupModel(EditedProbes &cfg, int captureUnitIndex, int dataGroupIndex);

    const CfgDBCaptureUnitSignal &Signal(int row) const;
    QString Name(int row) const;
    int Width(int row) const;

    // The rows exist and are given in ascending order.
    int ObstaclesToBus(const QList<int> &rows) const;
    void MakeBus(int firstRow, int count, const QString &name);
    void SplitBuses(const QList<int> &rows);
    void Rename(int row, const QString &name);
    /// Makes single bits of them, named after their places in the debug core.
    void Restore(const QList<int> &rows);

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex & = {}) const override { return NrOfColumns; }
    QVariant data(const QModelIndex &index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role) override;

private:
    void ReplaceRows(int firstRow, int count, const QStringList &names, int width);
    /// Of the row's bits, after their places in the debug core.
    QStringList GenericNames(int row) const;
    void CountOffsets();

    EditedProbes &cfg;
    const int unitIndex;
    const int groupIndex;
    CfgDBDataGroup &group;
    QList<int> offsets; // of each row's first bit
};
