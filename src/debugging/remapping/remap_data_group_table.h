#pragma once

#include "debugging/remapping/remap_data_group_model.h"

#include <QTableView>

/// The table in which the probes of one data group are remapped, by selection or by row numbers.
class RemapDataGroupTable : public QTableView
{
    Q_OBJECT

public:
    enum RemapAction { MakeBusAction = 1, SplitBusAction = 2, RenameAction = 4, RestoreAction = 8 };
    struct ActionEntry {
        RemapAction action;
        const char *buttonName;
        QString text;
        QString toolTip;
    };
    static QList<ActionEntry> Actions();

    RemapDataGroupTable(EditedProbes &cfg, int captureUnitIndex, int dataGroupIndex, QWidget *parent);

    const RemapDataGroupModel &Probes() const { return probes; }

    /// Those that the selected rows allow.
    int GetValidActions() const;
    /// How many rows are selected, or why they can't become a bus. Rich text.
    QString Feedback() const;
    /// On the selected rows, when they allow it.
    void ExecAction(RemapAction action);

    // These give 0, or a RemapError and no change.
    int MakeBus(int firstRow, int count, const QString &name);
    int SplitBus(int row, QString &busName);
    int Rename(int row, const QString &name);
    int Restore(int row, QString &restoredName);
    void RestoreAll();

signals:
    void SelectionChanged();

protected:
    void contextMenuEvent(QContextMenuEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    QList<int> FindSelectedRows() const;
    bool Exists(int row) const { return row >= 0 && row < probes.rowCount(); }

    RemapDataGroupModel probes;
};
