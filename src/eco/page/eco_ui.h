#pragma once

#include "eco/browser/eco_jobs.h"
#include "eco/flow/eco.h"
#include "foundation/logging/log_message_type.h"

#include <QWidget>

class CircularProgressIndicator;
class EcoDesignBrowserWidget;
class EcoTableWidget;
class QBoxLayout;
class QComboBox;
class QLineEdit;
class QPushButton;
class SourceTableWidget;

/// The page on which the engineer puts other nets on the probes of a routed design.
///
/// Whatever asks the vendor tool is a job, and so comes a little later. eco_ui_form.cpp has what it shows.
class EcoUi : public QWidget
{
    Q_OBJECT

public:
    explicit EcoUi(QWidget *parent = nullptr);

    /// Both outlive the page.
    void SetCfg(MainAppCfgDB *project);
    void SetVivadoIntf(VivadoIntf *link);

    /// Each time the page is opened. Reads the design if the project's core is another.
    void Init();
    /// The project has been emptied.
    void Reset();
    /// The project may have changed. If its core has, and the page is being shown, Init() follows.
    void UpdateCfg();
    void ShowOptions();
    bool HasEdits() const { return eco.HasEdits(); }
    /// No job runs or waits.
    bool IsIdle() const { return jobs.IsIdle(); }

public slots:
    /// The one road by which edits come. Without unit or group it means those that are shown.
    void EcoEvent(EcoOperation operation);

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    /// While the flow runs, nothing of the project may be edited.
    void Busy(bool busy);
    /// A run has changed the project's data groups. No event has been delivered since.
    void CfgUpdated();

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    // The form.
    void BuildForm();
    QWidget *MakeSourcePanel();
    QWidget *MakeEcoPanel();
    QWidget *MakeBrowserPanel();
    QBoxLayout *MakeBottomRow();
    void UpdateLists();
    void UpdateDataGroups();
    void UpdateTables();
    void UpdateEcoButtons();
    void BrowseBitstream();
    void LockEdits(bool locked);
    static void Spin(CircularProgressIndicator *spinner, bool on);

    // The jobs.
    void Prepare();
    void Refresh(bool vivadoConnected);
    void UpdateSourceFromNetlist();
    void RunEco();
    bool ValidVivadoLink();
    void OfferToGround();

    MainAppCfgDB *cfg = nullptr;
    VivadoIntf *vivadoIntf = nullptr;
    Eco eco;
    EcoJobs jobs;

    // Children of the page.
    QComboBox *captureUnits = nullptr;
    QComboBox *dataGroups = nullptr;
    SourceTableWidget *sourceTable = nullptr;
    QWidget *ecoPanel = nullptr;
    QPushButton *disconnectButton = nullptr;
    QPushButton *consolidateButton = nullptr;
    EcoTableWidget *ecoTable = nullptr;
    CircularProgressIndicator *browserSpinner = nullptr;
    EcoDesignBrowserWidget *browser = nullptr;
    QLineEdit *bitstreamFile = nullptr;
    CircularProgressIndicator *ecoSpinner = nullptr;
    QPushButton *runButton = nullptr;
};
