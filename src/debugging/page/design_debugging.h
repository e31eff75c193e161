#pragma once

#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/capture_target.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/results/zem_res.h"

#include <QWidget>

class CfgDBCaptureUnits;
class DesignDebuggingSingleCaptureUnit;
class MainAppCfgDB;
class MultiCaptureWidget;
class QTabWidget;
class ScriptCmdHandler;
class UnitCapture;
class UnitCaptures;

/// The page where the engineer sets triggers, runs captures and looks at them: "Multi Capture", and a tab for
/// each capture unit.
///
/// Much of what a tab does waits for something and delivers events meanwhile, and any of those may close the
/// project. So no tab is deleted before CleanUp: one that isn't needed lets go of the project and waits for
/// the next capture unit.
class DesignDebugging : public QWidget
{
    Q_OBJECT

public:
    explicit DesignDebugging(UnitCaptures &captures, QWidget *parent = nullptr);
    ~DesignDebugging() override;

    ScriptCmdHandler *GetScriptCmdHandler() { return scriptHandler.get(); }

    /// Lets go of all that the project holds, and shows none of its capture units until the next UpdateCfg.
    void SetCfg(MainAppCfgDB *project);
    /// The project is about to be replaced. Delivers no event. Tabs that are kept find the units of their
    /// names by the next Rebind.
    void LetGo(bool keepTabs);
    /// Shows the project, and the way to its debug core, as they are now.
    void UpdateCfg(bool showProgress);
    /// For whoever has freed or replaced records of the project, before any event is delivered. Delivers
    /// none itself.
    void Rebind();
    /// The appliance holds the project file now.
    void ProjectFileSent() { RequestRanges(); }
    void CaptureMemoryChanged() { RequestRanges(); }
    void CloseAllRemoteSdfDataBases();
    /// Those that are shown from this appliance, on which nobody is logged in any more.
    void CloseWavesOn(const QString &serialNr);
    /// See UnitCaptures.
    bool CloseWaves(int captureUnitIndex, int dataGroup);
    /// For what works with the files of the captures on this disk: the layouts of the viewers are stored.
    void WithWavesClosed(const std::function<void()> &work);
    /// Asked before another debug core comes: whether it has to wait, since waves are being exported or
    /// probes edited. CoreIsFree follows then.
    bool KeepsCore();
    /// For the end of the program, which an export would hold up.
    void AbortExports();
    /// Closes all that is open, before what the page works with goes.
    void CleanUp();

    /// Asks to be shown.
    void Select() { emit RequestSelect(); }
    /// By the text of a tab, "Multi Capture" too. 0, or -1 when there is none.
    int SelectCaptureUnitByName(const QString &name);
    /// By the position of a tab. Gives that, or -1.
    int SelectCaptureUnitByIndex(int position);
    /// The text of the current tab.
    QString CaptureUnitName() const;
    /// The current tab; null for "Multi Capture".
    DesignDebuggingSingleCaptureUnit *GetCaptureUnit() const;
    MultiCaptureWidget *MultiCapture() const { return multiCapture; }

public slots:
    void SessionConnected(bool connected);
    void UpdateFromVantelConfig(const CaptureTarget &target, const CaptureConfigVantel &configuration);

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    void RequestSelect();
    /// Comes once after KeepsCore() was true.
    void CoreIsFree();

private:
    using Tab = DesignDebuggingSingleCaptureUnit;

    Tab *MakeTab();
    void FindUnitsAgain(const CfgDBCaptureUnits &units);
    void AddTabs(bool showProgress);
    void UpdateWaves();
    void RequestRanges();
    void FreeCore();
    ZemRes FinishSettings(const QList<int> &units);

    // Null when there is none.
    Tab *TabOf(int unitId) const;
    Tab *TabWith(const std::shared_ptr<UnitCapture> &capture) const;

    UnitCaptures &captures;
    MainAppCfgDB *cfg = nullptr;
    bool showsProject = false; // from the first UpdateCfg after a SetCfg
    bool sessionConnected = false;
    bool busy = false;         // with a refresh, or with letting go
    bool refreshAgain = false; // one was asked for meanwhile
    bool coreWaits = false;

    QTabWidget *tabWidget;
    MultiCaptureWidget *multiCapture;
    QList<Tab *> allTabs;     // the spare ones too
    bool tabsAreKept = false; // LetGo() has left them without their units
    std::unique_ptr<ScriptCmdHandler> scriptHandler;
};
