#pragma once

#include "config/captureunits/cfg_db_probes_dictionary.h"
#include "debugging/equations/equation_table_view.h"

class CfgDBAndOrEquation;
class CfgDBCaptureUnit;
class MainAppCfgDB;
class OtherCaptureUnitsRow;
class QLabel;

/// The editor of an AND equation or an OR equation.
class EquationWidget : public QWidget
{
    Q_OBJECT

public:
    enum Kind { And, Or };

    /// See EquationTableView.
    EquationWidget(Kind kind, const EquationOperation::MayUseRange &mayUseRange, QWidget *parent = nullptr);

    /// Shows an equation of this data group, and emits nothing. Null lets go of the project.
    void SetCfg(MainAppCfgDB *project, int captureUnitIndex, int dataGroupIndex,
                CfgDBAndOrEquation *newEquation);
    /// The enabled conditions, and one for the other capture units.
    int NrOfInputs() const;
    /// Where the results of the table and of the row below it leave the editor, on the screen.
    std::pair<QPoint, QPoint> ConnectorPositions() const;

    /// Those of the data group that may have a condition.
    QList<RuvirPtr> TriggerProbes() const;
    bool Contains(const CfgDBRuvir &probe) const;
    /// Appends a condition for each.
    void AddSignals(const QList<RuvirPtr> &probes);
    /// The same for the trigger probes of these names, in the order of the data group.
    void AddSignals(const QStringList &names);
    /// Removes the selected conditions.
    void RemoveSignals();
    void RemoveAllSignals();
    /// False when some of the names are no trigger probes; the list gets those.
    bool ValidDataGroupSignals(const QStringList &names, QStringList &invalid) const;

    // See EquationTableView.
    QStringList AllEquationSignals() const { return table->AllSignalNames(); }
    bool ValidEquationSignals(const QStringList &names, QStringList &invalid) const
    {
        return table->ValidSignals(names, invalid);
    }
    int SelectSignals(const QStringList &names) { return table->SelectSignals(names); }
    QStringList SelectedSignals() const { return table->SelectedSignalNames(); }
    void EnableSignals(bool enable) { table->EnableSelectedSignal(enable); }
    int SignalsEnabled(QList<bool> &enabled) const { return table->SelectedSignalEnabled(enabled); }
    int SetOperation(const QString &operation, const QString &value1, const QString &value2 = {})
    {
        return table->SetOperation(operation, value1, value2);
    }
    void Operation(QString &text) { table->Operation(text); }
    int SetSignalsRadix(TriggerRadix radix1, std::optional<TriggerRadix> radix2 = {})
    {
        return table->SetSignalsRadix(radix1, radix2);
    }
    void SignalsRadix(QString &text) { table->SignalsRadix(text); }

signals:
    /// The engineer wants to add conditions.
    void AddSignalsClicked();
    /// An edit has changed the number of inputs.
    void SignalsChanged();

private:
    const CfgDBCaptureUnit &Unit() const;
    int AllowedOperations(const CfgDBEquationSignal &condition) const;
    void ShowConditions();

    const Kind kind;
    MainAppCfgDB *cfg = nullptr;
    int unitIndex = 0;
    int groupIndex = 0;
    CfgDBAndOrEquation *equation = nullptr;

    QLabel *title;
    EquationTableView *table;
    OtherCaptureUnitsRow *otherUnits;
};
