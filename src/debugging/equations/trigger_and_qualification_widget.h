#pragma once

#include <QWidget>

class CfgDBTriggerSettings;
class DualEquationWidget;
class MainAppCfgDB;
class QTabWidget;

/// The two tabs on which the trigger and the data qualification of a data group are edited.
class TriggerAndQualificationWidget : public QWidget
{
    Q_OBJECT

public:
    enum Tab { TriggerTab, QualificationTab };

    explicit TriggerAndQualificationWidget(QWidget *parent = nullptr);

    /// Shows the equations of this data group. Null settings let go of the project.
    void SetCfg(MainAppCfgDB *cfg, int captureUnitIndex, int dataGroupIndex, CfgDBTriggerSettings *settings);
    /// Stores the value that is being typed.
    void FinishEditing();
    /// Docks what floats, and selects the trigger.
    void Close();

    /// Gives the index, or -1 for a tab that the capture unit doesn't have.
    int SelectTab(int index);
    int SelectedTab() const;

    DualEquationWidget *Trigger() const { return trigger; }
    DualEquationWidget *Qualification() const { return qualification; }

private:
    void TabBarClicked(int index);

    QTabWidget *tabs;
    DualEquationWidget *trigger;
    DualEquationWidget *qualification;
    bool canQualify = false;
};
