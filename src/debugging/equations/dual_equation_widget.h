#pragma once

#include "debugging/equations/equation_widget.h"

#include <QPointer>
#include <QTimer>

class CfgDBTriggerEquation;
class FloatingWidgetHost;
class QDialog;
class QSplitter;
class TULogic;
class TULogicWidget;

/// The editor of a trigger or a qualification: its two equations, and the logic that joins their results.
class DualEquationWidget : public QWidget
{
    Q_OBJECT

public:
    explicit DualEquationWidget(bool trigger, QWidget *parent = nullptr);

    /// Shows an equation of this data group. Null lets go of the project.
    void SetCfg(MainAppCfgDB *cfg, int captureUnitIndex, int dataGroupIndex,
                CfgDBTriggerEquation *newEquation);
    /// Docks the diagram.
    void Close();

    EquationWidget *AndEquation() const { return andEditor; }
    EquationWidget *OrEquation() const { return orEditor; }
    TULogic *OutputLogic() const;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void PickSignals(EquationWidget *editor);
    void AlignWires();
    void TuLogicWidthChanged();

    CfgDBTriggerEquation *equation = nullptr;

    QSplitter *columns;
    EquationWidget *andEditor;
    EquationWidget *orEditor;
    FloatingWidgetHost *diagramHost;
    TULogicWidget *diagram;
    QPointer<QDialog> picker;
    QTimer alignment; // waits until all layouts have done their work
};
