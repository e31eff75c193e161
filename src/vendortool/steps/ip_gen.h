#pragma once

#include "vendortool/cache/ip_cache.h"
#include "vendortool/hdl/ip_gen_vhdl.h"
#include "vendortool/steps/build_steps.h"

#include <memory>

/// Builds the debug core. A vendor's flow makes the steps and runs them.
class IPGen : public IpInsertBase
{
public:
    /// Hands the project to the steps.
    virtual void SetCfg(MainAppCfgDB *project);
    void SetTempDir(const QString &path);

    virtual int GetEdaToolVersion(QString &vendor, QString &version) = 0;
    /// With reuse, only what a cached core doesn't bring along is made.
    virtual int Start(bool reuse) = 0;
    /// For any thread.
    virtual void Cancel(bool cancel) = 0;

    IPCache *GetIPCache() const { return cache.get(); }
    /// Whether the last Start() has stored a new core.
    bool IpStoredToCache() const { return storedToCache; }

protected:
    IPGen();
    /// Once all steps and the cache are made: they report through this object.
    void ConnectSteps();

    std::unique_ptr<IPGenVhdl> vhdl;
    std::unique_ptr<IPGenProject> toolProject;
    std::unique_ptr<IPGenMemories> memories;
    std::unique_ptr<IPGenTransceivers> transceivers;
    std::unique_ptr<IPGenVio> vio;
    std::unique_ptr<IPGenRunSynthesis> synthesis;
    std::unique_ptr<IPCache> cache;

    MainAppCfgDB *cfg = nullptr;
    const bool insertVioErrGen;
    bool storedToCache = false;
};
