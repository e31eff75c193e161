#pragma once

#include "debugging/equations/equation_operation.h"

#include <QStandardItemModel>
#include <QTableView>

/// The conditions of one equation, a row for each. It edits them in place and owns none.
///
/// An operation cell is a handful of widgets, so a row gets its cell only when it is seen or asked for.
class EquationTableView : public QTableView
{
    Q_OBJECT

public:
    /// The function is asked about the table's only range operation.
    explicit EquationTableView(const EquationOperation::MayUseRange &mayUseRange, QWidget *parent = nullptr);

    /// Emits nothing, and doesn't look at the former conditions: they may be gone. For the same conditions
    /// as before, the selection and what has been typed stay.
    void SetConditions(const QList<CfgDBEquationSignal *> &newConditions);
    EquationOperation *Cell(int row);

    QStringList AllSignalNames() const;
    /// False when some of the names have no row; the list gets each of those once.
    bool ValidSignals(const QStringList &names, QStringList &invalid) const;
    int SelectSignals(const QStringList &names);
    /// In the order in which they were selected.
    QStringList SelectedSignalNames() const;
    /// Ascending.
    QList<int> SelectedRows() const;

    // For the selected conditions. A setter that fails for one of them changes none, and gives that row's
    // result.
    void EnableSelectedSignal(bool enable);
    int SelectedSignalEnabled(QList<bool> &enabled) const;
    int SetOperation(const QString &operation, const QString &value1, const QString &value2);
    void Operation(QString &text);
    /// Without a second radix both values of a range get the first.
    int SetSignalsRadix(TriggerRadix radix1, std::optional<TriggerRadix> radix2);
    void SignalsRadix(QString &text);

signals:
    /// A condition was switched on or off.
    void SignalsChanged();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void updateGeometries() override;
    bool focusNextPrevChild(bool next) override;

private:
    enum Column { EnableColumn, NameColumn, OperationColumn, ColumnCount };

    void ShowRow(int row);
    void EnableRow(int row, bool enable);
    void FitColumns();
    int NrOfRanges() const;
    void MakeVisibleCells();
    QList<int> RowsAsSelected() const;
    int EditSelected(const std::function<int(EquationOperation &)> &edit);
    QString DescribeSelected(const std::function<QString(const EquationOperation &, int which)> &part);

    const EquationOperation::MayUseRange mayUseRange;
    QStandardItemModel rows{0, ColumnCount};
    QList<CfgDBEquationSignal *> conditions;
    QList<EquationOperation *> cells; // null where none has been made
};
