#pragma once

#include <QWidget>

class MainAppCfgDB;
class NetlistExplorer;
class ScriptCmdHandler;
class VivadoIntf;

/// The page where the engineer describes the debug core and has it put into the design.
class CoreInsertion : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    // These outlive the page. Without them it offers nothing that needs the vendor tool.
    virtual void SetVivadoIntf(VivadoIntf *link) = 0;
    virtual void SetNetlistExplorer(NetlistExplorer *explorer) = 0;

    /// Answers the script commands for this page.
    virtual ScriptCmdHandler *GetScriptCmdHandler() = 0;

    /// The project has been emptied: nothing that the page shows is there any more.
    virtual void ResetCfg() = 0;
    /// With defaultLink the project gets the usual link to the debug core.
    virtual void SetCfg(MainAppCfgDB *cfg, bool defaultLink) = 0;
    /// Shows the project as it is now.
    virtual void UpdateCfg() = 0;

public slots:
    /// Shows the link to the debug core, the first step.
    virtual void on_linkCfg_pushButton_clicked() = 0;
    /// The options for it have changed.
    virtual void AdvancedTransceiverSettings(bool enabled) = 0;

signals:
    /// The capture units have changed.
    void CfgUpdated();
    void Log(const QString &text, quint32 type, bool msgBox);
    /// Asks for the project to be written; the receiver says whether it was.
    void SaveProjectFile(bool *success);
    void SelectCoreInsertion();
    void SelectDesignDebugging();
};
