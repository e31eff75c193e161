#include "vendortool/steps/ip_gen.h"

#include "config/dbg_cfg_ini.h"
#include "config/main_app_cfg_db.h"

IPGen::IPGen() : insertVioErrGen(DbgCfgIni().IsOn(DbgCfgIni::InsertVioErrGen)) {}

void IPGen::ConnectSteps()
{
    for (IpInsertBase *step : std::initializer_list<IpInsertBase *>{
             vhdl.get(), toolProject.get(), memories.get(), transceivers.get(), vio.get(), synthesis.get()})
        ConnectSignals(step, this);
    connect(cache.get(), &IPCache::Log, this, &IpInsertBase::EmitLog, Qt::DirectConnection);
}

void IPGen::SetCfg(MainAppCfgDB *project)
{
    cfg = project;
    vhdl->SetCfg(project);
    memories->SetCfg(project, cache.get());
    transceivers->SetCfg(project, cache.get());
    cache->SetCfg(project->ProbesDictionary(), project->CoreInsertion());
}

void IPGen::SetTempDir(const QString &path)
{
    folder = path;
    cache->SetTempDir(path);
    transceivers->SetTempDir(path);
}
