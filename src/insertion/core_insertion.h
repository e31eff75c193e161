#pragma once

#include "foundation/logging/log_message_type.h"

#include <functional>
#include <QWidget>

class CaptureUnits;
class EcoUi;
class GenerateWrapper;
class LinkCfg;
class MainAppCfgDB;
class QBoxLayout;
class QPushButton;
class QStackedWidget;
class RunInsertion;
class ScriptCmdHandler;
class VivadoIntf;

/// The page where the engineer describes the debug core and has it put into the design: a row of steps, and
/// under it the page of one of them.
class CoreInsertion : public QWidget
{
    Q_OBJECT

public:
    explicit CoreInsertion(QWidget *parent = nullptr);
    ~CoreInsertion() override;

    /// The link outlives the page. Without one the page offers nothing that needs the vendor tool.
    void SetVivadoIntf(VivadoIntf *link);
    LinkCfg *GetLinkCfg() const { return linkCfg; }
    GenerateWrapper *GetGenerateWrapper() const { return generateWrapper; }
    CaptureUnits *GetCaptureUnits() const { return captureUnits; }
    RunInsertion *GetRunInsertion() const { return runInsertion; }
    /// An ECO runs: the project must stay as it is.
    bool IsBusy() const { return busy; }
    /// An ECO was prepared and not run. The project's file doesn't have it.
    bool HasPreparedEco() const;
    /// Answers the script commands for this page.
    ScriptCmdHandler *GetScriptCmdHandler() { return scriptHandler.get(); }

    /// The project is about to go, or has gone: lets go of all that it held, and ends what works for it.
    void ResetCfg();
    /// See RunInsertion.
    void SetCfg(MainAppCfgDB *cfg, const std::function<bool()> &saveProjectFile);
    /// Shows the project as it is now. Its units may be other ones than before.
    void UpdateCfg();
    /// Those in the project's folder have gone to another one with its file.
    void ShowPaths();

public slots:
    void on_linkCfg_pushButton_clicked();
    void on_generateWrapper_pushButton_clicked();
    void on_captureUnits_pushButton_clicked();
    void on_runInsertion_pushButton_clicked();
    void on_eco_pushButton_clicked();
    void on_designDebugging_pushButton_clicked() { emit SelectDesignDebugging(); }
    /// The options for the link have changed.
    void AdvancedTransceiverSettings(bool enabled);

signals:
    /// The capture units have changed.
    void CfgUpdated();
    void BusyChanged();
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    void SelectCoreInsertion();
    void SelectDesignDebugging();

private:
    /// What stands between a button and the one before it.
    enum Lead { Arrows, Line };
    struct Step {
        QWidget *page;
        QPushButton *button;
        QWidget *lead; // null for the first step
    };
    using Slot = void (CoreInsertion::*)();

    Step AddButton(const QString &name, const QString &text, Slot clicked, Lead lead);
    /// After the steps so far. The name begins the object names of its button and its page.
    Step AddStep(const QString &name, const QString &text, QWidget *page, Slot clicked, Lead lead = Arrows);
    void ConnectLinkAndRun();
    void ConnectEco();
    void UpdateGenerateWrapper();
    void SelectStep(QWidget *page);
    void UpdateButtons(const QWidget *page);

    MainAppCfgDB *cfg = nullptr;
    bool busy = false;
    QList<Step> steps;
    std::unique_ptr<ScriptCmdHandler> scriptHandler;

    // Children of the page.
    QBoxLayout *buttonRow;
    QStackedWidget *stackedWidget;
    CaptureUnits *captureUnits;
    LinkCfg *linkCfg;
    GenerateWrapper *generateWrapper;
    RunInsertion *runInsertion;
    EcoUi *eco;
};
