#pragma once

#include "amdflow/build/ip_gen_memories_xil.h"
#include "amdflow/build/ip_gen_project_xil.h"
#include "amdflow/build/ip_gen_run_synthesis_xil.h"
#include "amdflow/build/ip_gen_transceivers_xil.h"
#include "amdflow/build/ip_gen_vio_xil.h"
#include "amdflow/hdl/ip_gen_vhdl_xil.h"
#include "amdflow/output/ip_cache_xil.h"
#include "vendortool/links/shell_intf.h"

#include <atomic>

/// Builds the debug core for an AMD part, in a batch shell that lives as long as Start() runs.
///
/// Make it in the thread that runs it. It reads and writes only the project that SetCfg() gave it.
class IPGenXil : public IpInsertBase
{
public:
    IPGenXil();

    void SetCfg(CoreCopy *core);
    void SetTempDir(const QString &path);
    /// Tells whether the engineer's design uses the reference clock too. May be null.
    void SetVivadoIntf(VivadoIntf *link);

    /// Comes before the cache is asked.
    int GetEdaToolVersion(QString &vendor, QString &version);
    /// Reuse makes only what the core that the cache has found last doesn't bring along. 0 also when
    /// cancelled.
    int Start(bool reuse);
    /// For any thread. The step that is running goes on to its end.
    void Cancel(bool cancel);
    /// For any thread, when the program ends: cancels, and doesn't wait for the tool.
    void Abort();

    IPCache *GetIPCache() { return &coreCache; }

private:
    int StartShell(bool reuse);
    int ReadSites();
    int CreateProject(bool reuse, bool forSites = false);
    int ConfigureHdl(bool reuse);
    int GenerateMemories(bool reuse);
    int GenerateTransceivers(bool reuse);
    int GenerateVio(bool reuse);
    int Synthesize(bool reuse);
    int ExportToCache(bool reuse);
    void CloseProject();
    int Skip(FlowStep::Number step);

    ShellIntf shell{this};
    IPGenVhdlXil hdlStep{&shell};
    IPGenProjectXil projectStep{&shell};
    IPGenMemoriesXil memoryStep;
    IPGenTransceiversXil transceiverStep{&shell};
    IPGenVioXil vioStep{&shell};
    IPGenRunSynthesisXil synthesisStep{&shell};
    IPCacheXil coreCache;

    const CoreCopy *cfg = nullptr;
    const bool insertVioErrGen;
    bool projectOpen = false;
    std::atomic<bool> cancelled = false;
};
