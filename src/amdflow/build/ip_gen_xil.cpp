#include "amdflow/build/ip_gen_xil.h"

#include "config/core_copy.h"
#include "config/dbg_cfg_ini.h"
#include "vendortool/steps/ip_export.h"

static const CfgDBFpgaType &FpgaOf(const CoreCopy *core)
{
    return *core->coreInsertion.LinkSettings()->FpgaType();
}

IPGenXil::IPGenXil() : insertVioErrGen(DbgCfgIni().IsOn(DbgCfgIni::InsertVioErrGen))
{
    for (IpInsertBase *step : std::initializer_list<IpInsertBase *>{
             &hdlStep, &projectStep, &memoryStep, &transceiverStep, &vioStep, &synthesisStep})
        ConnectSignals(step, this);
    connect(&coreCache, &IPCache::Log, this, &IpInsertBase::EmitLog, Qt::DirectConnection);
    connect(&shell, &ShellIntf::Log, this, &IpInsertBase::EmitLog, Qt::DirectConnection);
}

void IPGenXil::SetCfg(CoreCopy *core)
{
    cfg = core;
    hdlStep.SetCfg(core);
    memoryStep.SetCfg(core);
    transceiverStep.SetCfg(core);
    coreCache.SetCfg(core);
    synthesisStep.SetCfg(core);
    shell.SetEdaToolPath(core->coreInsertion.RunInsertion()->EdaToolPath());
}

void IPGenXil::SetTempDir(const QString &path)
{
    folder = path;
    coreCache.SetTempDir(path);
    transceiverStep.SetTempDir(path);
}

void IPGenXil::SetVivadoIntf(VivadoIntf *link) { hdlStep.SetVivadoIntf(link); }

int IPGenXil::GetEdaToolVersion(QString &vendor, QString &version)
{
    BeginStep(FlowStep::ReadToolVersion);
    EmitLog(tr("Reading EDA tool version..."));
    vendor = "AMD";
    const int code = shell.VivadoVersion(version);
    if (code == 0)
        coreCache.SetEdaTool(vendor, version);
    return EndStep(code, cancelled);
}

int IPGenXil::Start(bool reuse)
{
    coreCache.SetTopName(IPExport::TopName(*cfg));
    const std::function<int()> steps[] = {
        [&] { return StartShell(reuse); },
        [&] { return FpgaOf(cfg).IsSeriesSeven() ? 0 : ReadSites(); },
        [&] { return CreateProject(reuse); },
        [&] { return ConfigureHdl(reuse); },
        [&] { return GenerateMemories(reuse); },
        [&] { return GenerateTransceivers(reuse); },
        [&] { return GenerateVio(reuse); },
        [&] { return Synthesize(reuse); },
        [&] { return ExportToCache(reuse); },
    };
    int code = 0;
    for (const auto &step : steps) {
        if (code == 0 && !cancelled)
            code = step();
    }
    CloseProject();
    shell.CloseShell();
    return code;
}

void IPGenXil::Cancel(bool cancel)
{
    cancelled = cancel;
    synthesisStep.Cancel(cancel);
}

void IPGenXil::Abort()
{
    Cancel(true);
    shell.Kill();
}

int IPGenXil::Skip(FlowStep::Number step)
{
    SetStatusSkipped(step);
    return 0;
}

int IPGenXil::StartShell(bool reuse)
{
    if (reuse && FpgaOf(cfg).IsSeriesSeven())
        return Skip(FlowStep::StartShell);
    BeginStep(FlowStep::StartShell);
    EmitLog(tr("Starting Vivado shell..."));
    if (const int code = shell.OpenShell())
        return EndStep(Fail(code, true));
    return EndStep(shell.LogCommands(true));
}

/// In a project of their own: looking at the pins changes a project's mode for good.
int IPGenXil::ReadSites()
{
    int code = CreateProject(false, true);
    if (code == 0 && !cancelled) {
        EmitLog(tr("Retrieving transceiver sites..."));
        code = transceiverStep.GetSites();
    }
    CloseProject();
    return code;
}

int IPGenXil::CreateProject(bool reuse, bool forSites)
{
    const CfgDBFpgaType &fpga = FpgaOf(cfg);
    if (reuse && !fpga.IsUltraScale() && !fpga.IsUltraScalePlus())
        return Skip(FlowStep::CreateCoreProject);
    EmitLog(tr("Creating debug core project..."));
    projectStep.SetPart(fpga.Part());
    projectStep.SetOutputDir(folder);
    projectStep.SetIoProject(forSites);
    const int code = projectStep.Create();
    projectOpen = code == 0;
    return code;
}

void IPGenXil::CloseProject()
{
    if (std::exchange(projectOpen, false))
        projectStep.Close();
}

int IPGenXil::ConfigureHdl(bool reuse)
{
    if (!reuse)
        EmitLog(tr("Configuring debug core..."));
    hdlStep.SetOutputDir(folder);
    return hdlStep.Generate(reuse);
}

int IPGenXil::GenerateMemories(bool reuse)
{
    if (reuse)
        return Skip(FlowStep::GenerateMemories);
    EmitLog(tr("Generating memories..."));
    memoryStep.SetOutputDir(folder);
    return memoryStep.Generate();
}

int IPGenXil::GenerateTransceivers(bool reuse)
{
    if (reuse && FpgaOf(cfg).IsSeriesSeven())
        return Skip(FlowStep::GenerateTransceivers);
    EmitLog(tr("Generating transceivers..."));
    return transceiverStep.Generate();
}

int IPGenXil::GenerateVio(bool reuse) { return reuse || !insertVioErrGen ? 0 : vioStep.GenerateVioErrGen(); }

int IPGenXil::Synthesize(bool reuse)
{
    if (!reuse) {
        EmitLog(tr("Synthesizing debug core..."));
        return synthesisStep.Run(folder);
    }
    const int code = coreCache.RestoreZembrelIp();
    if (code == 0)
        return Skip(FlowStep::Synthesize);
    BeginStep(FlowStep::Synthesize);
    return EndStep(Fail(code, false, coreCache.LastHitFolder()));
}

/// A core that can't be kept serves this run all the same.
int IPGenXil::ExportToCache(bool reuse)
{
    if (!reuse) {
        EmitLog(tr("Exporting IP to cache..."));
        coreCache.StoreIPs();
    }
    return 0;
}
