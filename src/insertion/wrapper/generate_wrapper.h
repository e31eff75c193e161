#pragma once

#include "foundation/logging/log_message_type.h"
#include "insertion/progress/job_form_parts.h"
#include "insertion/progress/job_thread.h"

#include <QWidget>

class CfgDBRunInsertion;
class GenerateWrapperWorker;
class MainAppCfgDB;
class WrapperProgress;
struct CoreCopy;

/// The step that writes the debug core's wrapper, which a Versal design holds before it is synthesised.
class GenerateWrapper : public QWidget
{
    Q_OBJECT

public:
    explicit GenerateWrapper(QWidget *parent = nullptr);
    ~GenerateWrapper() override;

    void SetCfg(MainAppCfgDB *project);
    void UpdateCfg();
    /// Before the page goes: cancels a generation and waits for it.
    void EndGeneration();
    void Select() { emit RequestSelect(); }

    QString getInstanceName() const;
    void setInstanceName(const QString &name);
    QString getOutputFolder() const;
    void setOutputFolder(const QString &folder);

    /// Starts one unless one is running. When it waits it returns that one's result: 0 or a message code.
    int StartGeneration(bool wait);
    /// What the last one has logged about its failure, if anything.
    const QString &LastError() const { return lastError; }

signals:
    void InstanceNameChanged(const QString &name);
    void OutputFolderChanged(const QString &folder);
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    void RequestSelect();

private:
    void ChooseOutputFolder();

    MainAppCfgDB *cfg = nullptr;
    CfgDBRunInsertion *options = nullptr;

    QPushButton *button;
    QLineEdit *instanceName;
    FolderField outputFolder;
    WrapperProgress *progress;

    std::unique_ptr<CoreCopy> snapshot; // what the worker works on
    std::unique_ptr<GenerateWrapperWorker> worker;
    std::atomic<int> result = 0;
    QString lastError;
    JobThread job;
};
