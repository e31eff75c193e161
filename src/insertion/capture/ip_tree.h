#pragma once

#include "config/insertion/cfg_db_core_insertion.h"

#include <QPointer>
#include <QTreeWidget>

/// The capture units with their data groups: where users and scripts add, name and remove them.
///
/// A row stands for the unit or group at the same position in the project, and holds nothing of it. After the
/// units, and under the standard IP after the groups of each, comes a row that adds one. Numbers in signals
/// count from 1.
///
/// ip_tree.cpp has the rows and the changes, ip_tree_input.cpp what the user does, and ip_tree_script.cpp
/// what scripts do.
class IPTree : public QTreeWidget
{
    Q_OBJECT

public:
    static constexpr int maxCaptureUnits = 16;

    explicit IPTree(QWidget *parent = nullptr);

    /// Makes the rows for the units of this core. None is current.
    void SetCfg(CfgDBCoreInsertion *coreInsertion);
    /// Drops the rows, an open edit and an open question, without looking at the project.
    void ResetCfg();
    /// Asks about the groups that an extended-width core can't have: all but the first of each unit.
    bool ConfirmOneGroupEach();
    /// The project has this kind of core now. The extended-width one loses those groups.
    void UpdateWidgets(CfgDBCoreInsertion::IpTypes type);
    /// Of the current unit.
    void SetNrOfDataGroups(int count);
    /// Makes a unit current, unless one of its rows is.
    void EnterCaptureUnit(int captureUnitNr);
    /// True while a change is under way that CfgUpdated() will announce.
    bool IsChanging() const { return changing; }

    // For scripts: 0, or when nothing was done -1 or the message code of the reason. A name means the first
    // unit of that name, or the first such group of the current unit. Each first finishes an open edit.
    int AddCaptureUnit(const QString &name);
    int RemoveCaptureUnit(const QString &name);
    int SelectCaptureUnit(const QString &name);
    int AddDataGroup(const QString &name);
    int RemoveDataGroup(const QString &name);
    int SelectDataGroup(const QString &name);
    // These four mean the current row.
    int SetCaptureUnitName(const QString &name) { return SetCurrentName(name); }
    int SetDataGroupName(const QString &name) { return SetCurrentName(name); }
    int GetCaptureUnitName(QString &name) { return GetCurrentName(name); }
    int GetDataGroupName(QString &name) { return GetCurrentName(name); }
    // Each name in double quotes, with blanks between them.
    QString GetAllCaptureUnits();
    QString GetAllDataGroups();
    bool IsCaptureUnitSelected(bool orAddRow);
    bool IsDataGroupSelected(bool orAddRow);

public slots:
    void LineEditingFinished();
    void LineEditingCancelled();

signals:
    void CfgUpdated();
    /// A unit or a row under it.
    void CaptureUnitSelected(qint32 captureUnitNr);
    void DataGroupSelected(qint32 captureUnitNr, qint32 dataGroupNr);
    void NrOfCaptureUnitsChanged(qint32 count);
    /// The group is about to be deleted or, when that is null, the whole unit.
    void AboutToRemove(const CfgDBCaptureUnit *unit, const CfgDBDataGroup *group);

protected:
    void selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    using Row = QTreeWidgetItem;
    enum RowType { NamedRow = Row::UserType, AddRow };

    static bool IsAddRow(const Row *row) { return row && row->type() == AddRow; }
    /// Among its siblings.
    int PositionOf(Row *row) const { return indexFromItem(row).row(); }
    CfgDBCaptureUnit *UnitOf(Row *row) const;
    CfgDBDataGroup *GroupOf(Row *row) const;
    QString NameOf(Row *row) const;
    /// Null on the row that adds a unit.
    Row *CurrentCaptureUnit() const;

    Row *InsertRow(Row *parent, int position, RowType type);
    Row *InsertCaptureUnitRow(int position);
    void ShowRow(Row *row);
    void Announce();

    void Change(const std::function<void()> &work);
    int AddItem(Row *addRow, const QString &name);
    int SetName(Row *row, const QString &name);
    Row *AppendDataGroup(Row *unitRow, const QString &name);
    void Remove(Row *row);
    bool IsLastOfItsKind(Row *row) const;

    void EditItem();
    Row *EndEdit();
    void RemoveCurrent();
    bool ConfirmRemove(const QString &key, const QString &what);

    int SetCurrentName(const QString &name);
    int GetCurrentName(QString &name);
    Row *FindCaptureUnit(const QString &name);
    Row *FindDataGroup(const QString &name);
    int Select(Row *row);
    int RemoveUnasked(Row *row);

    CfgDBCoreInsertion *core = nullptr; // null while there are no rows for it
    bool changing = false;
    Row *editedRow = nullptr;
    QLineEdit *lineEdit = nullptr;
    QPointer<QDialog> confirmation;
};
