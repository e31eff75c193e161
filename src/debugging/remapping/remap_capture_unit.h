#pragma once

#include <QWidget>

struct EditedProbes;
class QComboBox;
class QStackedLayout;
class RemapDataGroupTable;

/// A tab of the remapping dialog: the data groups of one capture unit, one of them shown.
class RemapCaptureUnit : public QWidget
{
    Q_OBJECT

public:
    RemapCaptureUnit(EditedProbes &cfg, int captureUnitIndex, QWidget *parent = nullptr);

    /// One that doesn't exist changes nothing.
    void SelectDataGroup(int index);
    QString CurrentDataGroupName() const;
    /// Made when it is first needed. Null without a data group.
    RemapDataGroupTable *CurrentDataGroupTable();

signals:
    /// Also when another table is shown.
    void SelectionChanged();

protected:
    void showEvent(QShowEvent *event) override;

private:
    void ShowTable();

    EditedProbes &cfg;
    const int unitIndex;
    QComboBox *dataGroup;
    QStackedLayout *stack;
    QList<RemapDataGroupTable *> tables; // null where none has been made
};
