#pragma once

#include "vendortool/links/shell_intf.h"
#include "vendortool/steps/ip_gen.h"

#include <atomic>

class IPCacheXil;
class IPGenProjectXil;
class IPGenRunSynthesisXil;
class IPGenTransceiversXil;
class IPGenVhdlXil;
class VivadoIntf;

/// Builds the debug core for an AMD part, in a batch shell that lives as long as Start() runs.
///
/// Make it in the thread that runs it. It reads and writes only the project that SetCfg() gave it.
class IPGenXil : public IPGen
{
public:
    IPGenXil();

    void SetCfg(MainAppCfgDB *project) override;
    /// Tells whether the engineer's design uses the reference clock too. May be null.
    void SetVivadoIntf(VivadoIntf *link);

    /// Comes before the cache is asked.
    int GetEdaToolVersion(QString &vendor, QString &version) override;
    /// Reuse takes the core that the cache has found last. 0 also when cancelled.
    int Start(bool reuse) override;
    /// The step that is running goes on to its end.
    void Cancel(bool cancel) override;
    /// For any thread, when the program ends: cancels, and doesn't wait for the tool.
    void Abort();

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
    // The base owns them.
    IPGenVhdlXil &hdlStep;
    IPGenProjectXil &projectStep;
    IPGenTransceiversXil &transceiverStep;
    IPGenRunSynthesisXil &synthesisStep;
    IPCacheXil &coreCache;

    bool projectOpen = false;
    std::atomic<bool> cancelled = false;
};
