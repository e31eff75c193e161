#pragma once

#include "config/insertion/cfg_db_core_insertion.h"
#include "foundation/logging/log_message_type.h"

#include <QWidget>

class CaptureUnit;
class DataGroup;
class IPTree;
class MainAppCfgDB;
class NetlistExplorer;
class QCheckBox;
class QLabel;
class QLineEdit;
class QRadioButton;
class QStackedWidget;
class VivadoIntf;

/// The step "Capture Configuration": the kind of core, the tree of its units and groups, and the form of the
/// one that is selected.
class CaptureUnits : public QWidget
{
    Q_OBJECT

public:
    explicit CaptureUnits(QWidget *parent = nullptr);

    void SetVivadoIntf(VivadoIntf *link);
    void SetNetlistExplorer(NetlistExplorer *explorer);

    /// Lets go of all units and groups, which may be gone already. Open edits and dialogs are cancelled.
    void ResetCfg();
    /// A project without a capture unit gets one.
    void SetCfg(MainAppCfgDB *cfg);
    /// Shows the project as it is now, on the form of its first unit.
    void UpdateCfg();

    // For scripts.
    MainAppCfgDB *GetCfg() const { return cfg; }
    IPTree *GetTree() const { return tree; }
    CaptureUnit *GetCaptureUnit() const { return unitForm; }
    DataGroup *GetDataGroup() const { return groupForm; }
    void Select() { emit RequestSelect(); }
    void SelectIpType(CfgDBCoreInsertion::IpTypes type);
    int GetCrossTriggerEnable(bool &on) const;
    int SetCrossTriggerEnable(bool on);
    int GetCrossTriggerCounterFreq(quint64 &hertz) const;
    /// -1 for a frequency that the field can't show exactly.
    int SetCrossTriggerCounterFreq(quint64 hertz);

public slots:
    void LinkChanged();
    void LineRateChanged() { LinkChanged(); }
    void NetsChanged() { LinkChanged(); }
    void on_readBdAttributes_pushButton_clicked();

signals:
    void CfgUpdated();
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    void RequestSelect();

private:
    QWidget *BuildIpType();
    QWidget *BuildList();
    QWidget *BuildCrossTriggering();
    void ConnectParts();
    void UpdateGui();

    CfgDBCaptureUnits *Units() const;
    void CaptureUnitSelected(int captureUnitNr);
    void DataGroupSelected(int captureUnitNr, int dataGroupNr);
    void ShowInGroupForm(CfgDBCaptureUnit *unit, CfgDBDataGroup *group);
    void NewNrOfDataGroups(int count);
    void LetGo(const CfgDBCaptureUnit *unit, const CfgDBDataGroup *group);
    bool FitProbes();

    MainAppCfgDB *cfg = nullptr;
    VivadoIntf *vivadoIntf = nullptr;

    // Children of the page.
    QRadioButton *standardIp;
    QRadioButton *extendedWidthIp;
    QLabel *nrOfUnits;
    IPTree *tree;
    QWidget *crossTriggering;
    QCheckBox *crossTriggeringEnable;
    QLabel *counterFrequencyLabel;
    QLineEdit *counterFrequency;
    QStackedWidget *forms;
    CaptureUnit *unitForm;
    DataGroup *groupForm;
};
