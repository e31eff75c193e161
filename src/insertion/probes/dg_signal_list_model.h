#pragma once

#include <QAbstractTableModel>

class CfgDBCaptureUnit;
class CfgDBCaptureUnitSignal;
class CfgDBDataGroup;

/// The signals of a data group as a table. It keeps no copy of them.
class DgSignalListModel : public QAbstractTableModel
{
    Q_OBJECT

public:
    enum Column { Name, Data, Trigger };

    using QAbstractTableModel::QAbstractTableModel;

    /// Both may be null. The former ones aren't looked at.
    void UpdateSignals(CfgDBCaptureUnit *unit, CfgDBDataGroup *group);
    /// Null outside the rows.
    CfgDBCaptureUnitSignal *SignalAt(int row) const;
    /// False, after a box, when the unit has no room for more triggers.
    bool ToggleTrigger(int row);

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex & = {}) const override { return 3; }
    QVariant data(const QModelIndex &index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    /// A press on a row that can be dragged leaves the other selected rows selected.
    Qt::ItemFlags flags(const QModelIndex &index) const override
    {
        return QAbstractTableModel::flags(index) | Qt::ItemIsDragEnabled;
    }

private:
    CfgDBCaptureUnit *unit = nullptr;
    CfgDBDataGroup *group = nullptr;
};
