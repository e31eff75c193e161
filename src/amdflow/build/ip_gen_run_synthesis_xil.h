#pragma once

#include "vendortool/steps/ip_insert_base.h"

#include <atomic>
#include <QStringList>

struct CoreCopy;
class ShellIntf;

/// Has the batch shell run the archive's synthesis script, and looks for errors in the logs of its runs.
class IPGenRunSynthesisXil : public IpInsertBase
{
public:
    explicit IPGenRunSynthesisXil(ShellIntf *shell) : shell(shell) {}
    void SetCfg(const CoreCopy *core) { cfg = core; }

    int Run(const QString &outputFolder);
    /// For any thread.
    void Cancel(bool cancel) { cancelled = cancel; }

private:
    int Synthesize();
    int ConfigGenerateIpScript(QString &path);
    int Source(const QString &path, QString &reply);
    void ParseForSynthLog(const QString &line);
    int ParseSynthLogFiles();
    void DumpRunmeLogerrors();

    ShellIntf *shell;
    const CoreCopy *cfg = nullptr;
    QStringList synthLogs; // that the tool has announced
    std::atomic<bool> cancelled = false;
};
