#pragma once

#include "foundation/logging/log_message_type.h"
#include "insertion/progress/job_form_parts.h"
#include "insertion/progress/job_thread.h"

#include <QWidget>

class CfgDBRunInsertion;
class InsertionProgress;
class InsertionProgressImpl;
class MainAppCfgDB;
class QCheckBox;
class QLabel;
class RunInsertionThread;
class VivadoIntf;

/// The step that builds the debug core, and inserts it into the design or exports it.
class RunInsertion : public QWidget
{
    Q_OBJECT

public:
    explicit RunInsertion(QWidget *parent = nullptr);
    ~RunInsertion() override;

    /// The link outlives the page.
    void SetVivadoIntf(VivadoIntf *link);
    /// The function writes the project's file, and returns whether it did. A run calls it in the GUI thread.
    void SetCfg(MainAppCfgDB *project, const std::function<bool()> &saveProjectFile);
    /// Shows the project, and writes nothing to it. Button and rows stay those of a run while it is active.
    void UpdateCfg();
    /// The project is gone. A run is cancelled, and nothing of it reaches the next one.
    void ResetCfg();
    /// Before the page goes, and once the link is closed: ends a run and its batch shell, and waits for them.
    void EndRun();
    void Select() { emit RequestSelect(); }

    // As the fields show them. A setter acts as typing does.
    QString GetEdaInstallationFolder() const;
    /// False, and no change, for a folder without the tool.
    bool SetEdaInstallationFolder(const QString &folder);
    QString GetInstanceName() const;
    void SetInstanceName(const QString &name);
    QString GetOutputFolder() const;
    void SetOutputFolder(const QString &folder);
    bool GetUseCache() const;
    void SetUseCache(bool use);
    /// Null in the RTL flow.
    InsertionProgressImpl *GetInsertionProgressImpl() const;

    /// Returns 0 when a run is active afterwards. Else what kept it from starting: -1 for the link or the
    /// design, or the message code of a check.
    int Start();
    /// Why the link or the design has kept the last one from starting, for a script; else empty.
    const QString &Refusal() const { return refusal; }
    /// Asks a run to end after the step that it is in. Returns 0.
    int Stop();
    bool GetRunning() const { return job.IsRunning(); }
    /// The title of the step that reported last, or "Idle".
    QString GetStatus() const;

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    void RequestSelect();
    void RunningChanged(bool running);

private:
    QWidget *MakeConfigurationGroup();
    QWidget *MakeOutputGroup();
    void ConnectFields();
    void ChooseFolder(QLineEdit *field, const QString &caption);
    bool MarkToolFolder();
    bool IsNetlistFlow() const;
    bool IsVersal() const;
    void ShowIdle();
    int Check();
    void ThreadDone();

    MainAppCfgDB *cfg = nullptr;
    std::function<bool()> saveProjectFile;
    CfgDBRunInsertion *options = nullptr;
    VivadoIntf *vivadoIntf = nullptr;

    QPushButton *button;
    FolderField toolFolder;
    QCheckBox *useCache;
    QLineEdit *instanceName;
    QLabel *outputFolderLabel;
    FolderField outputFolder;
    InsertionProgress *progress;
    std::unique_ptr<QProgressDialog> cancelDialog;

    bool checking = false; // events are delivered meanwhile
    QString refusal;
    int projectsClosed = 0;
    std::unique_ptr<RunInsertionThread> worker;
    JobThread job;
};
