#pragma once

#include "foundation/results/zem_res.h"

#include <QPointer>
#include <QWidget>

class CfgDBCaptureUnit;
class DataProbesRemapping;
class MainAppCfgDB;
class QComboBox;
class QPushButton;
class RemapDataGroupTable;

/// Chooses the data group that a capture unit captures, and leads to the remapping of its probes.
class DataGroupSelectionWidget : public QWidget
{
    Q_OBJECT

public:
    explicit DataGroupSelectionWidget(QWidget *parent = nullptr);

    /// Shows the unit's data groups, and emits nothing. Null lets go of the project.
    void SetCfg(MainAppCfgDB *project, int captureUnitIndex);

    /// -1 when no data group has this name.
    int SetDataGroup(const QString &name);
    QString DataGroup() const;

    /// Whether "Edit Probes" is open, maybe behind a dialog of its own.
    bool IsEditing() const;

    // Edits of the selected data group, by rows. They give 0, or a RemapError and no change.
    int MakeBus(int firstRow, int count, const QString &name, QString &busName);
    int SplitBus(int row, QString &busName);
    int Rename(int row, const QString &name);
    int Restore(int row, QString &restoredName);

    // A remapping file changes the project only when all of it succeeds.
    /// Selects the data group first.
    ZemRes RenameProbes(const QString &dataGroupName, const QString &file);
    ZemRes RenameProjectProbes(const QString &file);
    /// A table with commas: name, width and offset of each probe.
    ZemRes GetProbes(const QString &dataGroupName, QString &text) const;

signals:
    void DataGroupChanged(int index);
    /// A remapping was applied. It may have dropped conditions of any capture unit.
    void ProbesChanged();
    void EditingOver();
    void ZemLog(const QString &text, LogMessage::Type type, bool msgBox);

private:
    void EditProbes();
    void Prepare(DataProbesRemapping &remapping, int unit, int group);
    int EditSelectedGroup(const std::function<int(RemapDataGroupTable &)> &edit);
    ZemRes RunFile(const QString &file, int unit, int group);

    MainAppCfgDB *cfg = nullptr;
    int unitIndex = 0;
    const CfgDBCaptureUnit *captureUnit = nullptr;

    QComboBox *dataGroup;
    QPushButton *editProbes;
    QPointer<DataProbesRemapping> dialog;
};
