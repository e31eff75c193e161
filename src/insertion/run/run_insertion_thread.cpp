#include "insertion/run/run_insertion_thread.h"

#include "amdflow/build/ip_gen_xil.h"
#include "amdflow/insert/ip_insert_xil_for_versal.h"
#include "amdflow/output/ip_constraints_xil.h"
#include "amdflow/output/ip_export_xil.h"
#include "config/dbg_cfg_ini.h"
#include "config/main_app_cfg_db.h"
#include "config/nets_of_core.h"
#include "foundation/results/return_messages.h"
#include "fpga/catalogue/fpga_db.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/netlist/netlist_explorer.h"
#include "insertion/run/run_implementation.h"
#include "insertion/wrapper/generate_wrapper_worker.h"
#include "vendortool/cache/ip_cache.h"
#include "vendortool/cache/ip_cache_file_info.h"
#include "vendortool/links/vivado_intf.h"
#include "vendortool/steps/ref_clock_sharing.h"

#include <QDir>
#include <QTemporaryDir>

#include <cmath>
#include <filesystem>

struct RunInsertionThread::Steps {
    Steps(CoreCopy *core, bool versal)
        : wrapper(core, true),
          insertion(versal ? std::make_unique<IPInsertXilForVersal>() : std::make_unique<IPInsertXil>())
    {
    }

    GenerateWrapperWorker wrapper;
    IPGenXil generation;
    std::unique_ptr<IPInsertXil> insertion;
    IPConstraintsXil constraints;
    IPExportXil exporting;
    RunImplementation implementation;
};

namespace
{
CfgDBLinkSettings &LinkOf(CoreCopy &core) { return *core.coreInsertion.LinkSettings(); }

CfgDBRunInsertion &OptionsOf(CoreCopy &core) { return *core.coreInsertion.RunInsertion(); }

/// What a run needs, whatever the project says.
void SetForRun(CfgDBLinkSettings &link)
{
    link.UpstreamSettings()->SetScrambleSync(true);
    link.DownstreamSettings()->SetSymLink(true);
}

/// For developers who want to see what a run has made.
void SaveTempDir(const QString &folder)
{
    QString copy = folder + "-saved";
    for (int count = 2; QFileInfo::exists(copy); ++count)
        copy = folder + "-saved-" + QString::number(count);
    std::error_code ignored;
    std::filesystem::copy(folder.toStdString(), copy.toStdString(), std::filesystem::copy_options::recursive,
                          ignored);
}
} // namespace

RunInsertionThread::RunInsertionThread(MainAppCfgDB &project, VivadoIntf *link,
                                       std::function<bool()> saveProject)
    : project(project), cfg(project), vivadoIntf(link), saveProject(std::move(saveProject)),
      netlistFlow(cfg.netlistFlow), versal(LinkOf(cfg).FpgaType()->IsVersal()),
      implement(netlistFlow && OptionsOf(cfg).Implementation()->Enable())
{
}

RunInsertionThread::~RunInsertionThread() = default;

void RunInsertionThread::Cancel()
{
    cancelled = true;
    PassOnCancel();
}

void RunInsertionThread::Abandon()
{
    abandoned = true;
    Cancel();
    // The link may close now. The tool does this all the same.
    if (inserting && vivadoIntf->IsLinked())
        vivadoIntf->SendCmd(takeOutScript, nullptr);
}

void RunInsertionThread::PassOnCancel()
{
    const std::lock_guard lock(stepsMutex);
    if (!steps || !cancelled)
        return;
    steps->wrapper.Cancel();
    steps->insertion->Cancel(true);
    steps->generation.Cancel(true);
    steps->implementation.Cancel();
    steps->exporting.Cancel(true);
    if (abandoned)
        steps->generation.Abort();
}

void RunInsertionThread::ChangeProject(const std::function<void(MainAppCfgDB &)> &change)
{
    RunInGuiThread([&] {
        if (!abandoned)
            change(project);
    });
}

void RunInsertionThread::Start()
{
    Init();
    SetForRun(LinkOf(cfg));
    Run();

    std::unique_ptr<Steps> ended;
    const std::lock_guard lock(stepsMutex);
    ended.swap(steps);
}

void RunInsertionThread::Init()
{
    auto made = std::make_unique<Steps>(&cfg, versal);
    for (IpInsertBase *step :
         std::initializer_list<IpInsertBase *>{&made->wrapper, &made->generation, made->insertion.get(),
                                               &made->constraints, &made->exporting, &made->implementation}) {
        ConnectSignals(step, this);
        disconnect(step, &IpInsertBase::Log, this, nullptr);
        connect(step, &IpInsertBase::Log, this, &RunInsertionThread::Say, Qt::DirectConnection);
    }
    made->generation.SetCfg(&cfg);
    made->insertion->SetCfg(&cfg);
    made->constraints.SetCfg(&cfg);
    made->exporting.SetCfg(&cfg);
    made->implementation.SetCfg(&cfg);
    made->generation.SetVivadoIntf(vivadoIntf);
    made->insertion->SetVivadoIntf(vivadoIntf);
    made->constraints.SetVivadoIntf(vivadoIntf);
    made->implementation.SetVivadoIntf(vivadoIntf);
    {
        const std::lock_guard lock(stepsMutex);
        steps = std::move(made);
    }
    PassOnCancel();
}

void RunInsertionThread::Run()
{
    const bool withWrapper = versal && !netlistFlow; // its first step checks the configuration
    if (const int code = withWrapper ? steps->wrapper.Run(true) : 0) {
        LogOutcome(code, cancelled, true);
        return;
    }
    {
        const QTemporaryDir temporary(QDir::tempPath() + "/ZembrelRuvirClient");
        if (CreateTempDir(temporary) != 0)
            return;
        const auto keepCopy = qScopeGuard([&] {
            if (DbgCfgIni().IsOn(DbgCfgIni::KeepTempDir))
                SaveTempDir(temporary.path());
        });
        if (!withWrapper && !cancelled && steps->insertion->CheckCfg() != 0 && !cancelled)
            return;
        if (netlistFlow && !cancelled)
            CompareFrequencies();
        const int result = BuildAndInsert();
        const bool inserted = (result == 0 || IsExported()) && TakeUpCore();
        const bool leftWhole = inserted || TakeOut();
        inserting = false;
        LogOutcome(result, !inserted && cancelled, leftWhole);
        if (!inserted)
            return;
    }
    if (implement)
        Implement();
}

/// The design may have got other clocks since they were chosen.
void RunInsertionThread::CompareFrequencies()
{
    constexpr double rounding = 0.001; // of a period in the constraints
    NetlistExplorer design(vivadoIntf);
    const CfgDBCaptureUnits &units = *cfg.coreInsertion.CaptureUnits();
    for (int i = 0; i < units.NrOfCaptureUnits(); ++i) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(i);
        const double chosen = double(unit.SamplingFrequency());
        const quint64 hertz = design.GetFrequency(unit.SamplingClock());
        if (chosen > 0 && hertz > 0 && std::abs(double(hertz) - chosen) > chosen * rounding)
            Say(tr("In the design %1 has %2 MHz, but the waves of \"%3\" will be timed at %4 MHz.")
                    .arg(unit.SamplingClock(), HzUInt2MHzStr(hertz), unit.Name(),
                         HzUInt2MHzStr(unit.SamplingFrequency())),
                LogMessage::Warning, false);
    }
}

int RunInsertionThread::CreateTempDir(const QTemporaryDir &temporary)
{
    const QString path = temporary.path();
    if (!temporary.isValid() || !QDir(path).mkdir("scripts") || !QDir(path).mkdir("src"))
        return Fail(MessageCode::WorkFolderNotCreated, true);
    steps->generation.SetTempDir(path);
    steps->insertion->SetTempDir(path);
    steps->constraints.SetTempDir(path);
    steps->exporting.SetTempDir(path);
    return 0;
}

int RunInsertionThread::BuildAndInsert()
{
    if (cancelled)
        return 0;
    const bool shared =
        RefClockSharing(&LinkOf(cfg), &OptionsOf(cfg), FpgaDb::GetInstance(), vivadoIntf).IsRefClockShared();
    LinkOf(cfg).RefClockSettings()->SetRefClockShared(shared);

    QString cachedNetlist;
    int result = MakeCore(cachedNetlist);
    if (result == 0 && !cancelled)
        result = AnnounceCore();
    return result != 0 ? result : InsertCore(cachedNetlist);
}

int RunInsertionThread::MakeCore(QString &cachedNetlist)
{
    QString vendor, version;
    if (const int code = steps->generation.GetEdaToolVersion(vendor, version); code != 0 || cancelled)
        return code;

    IPCache &cache = *steps->generation.GetIPCache();
    if (OptionsOf(cfg).UseCache())
        cachedNetlist = cache.GetZembrelIpNetlist();
    const bool reuse = !cachedNetlist.isEmpty();
    // The FPGA will report the UUID that was built into the core.
    CfgDBCoreInsertion &core = cfg.coreInsertion;
    core.SetUuid(reuse ? QUuid(QFileInfo(cache.LastHitFolder()).fileName()) : QUuid::createUuid());
    core.SetEcoId(0);
    if (reuse) {
        IPCacheFileInfo::UseFile(cachedNetlist);
        Say(tr("Reused %1 %2 from cache.").arg("Zembrel IP", core.Uuid().toString()), LogMessage::Info,
            false);
    }
    return steps->generation.Start(reuse);
}

/// No core goes into a design before its UUID is in the project's file.
int RunInsertionThread::AnnounceCore()
{
    announced = cfg.ForProject();
    bool saved = true;
    ChangeProject([&](MainAppCfgDB &real) {
        real.States().AnnounceCore(*announced);
        saved = saveProject();
        if (!saved)
            real.States().WithdrawCore(announced->coreInsertion.Id());
    });
    if (saved)
        return 0;
    Say(tr("Failed to save the project file.\nZEMBREL IP insertion aborted."), LogMessage::Error, true);
    return MainAppCfgDB::NotWritten;
}

int RunInsertionThread::InsertCore(const QString &cachedNetlist)
{
    using Step = std::function<int()>;
    const Step insert = [&] {
        takeOutScript = steps->insertion->TakeOutScript();
        inserting = !versal;
        const int code = steps->insertion->Start(cachedNetlist);
        const int index = OptionsOf(cfg).IpInstanceIndex();
        ChangeProject(
            [&](MainAppCfgDB &real) { real.Plan().coreInsertion.RunInsertion()->SetIpInstanceIndex(index); });
        return code;
    };
    const Step constrain = [&] { return steps->constraints.Start(); };
    const Step exportFiles = [&] { return steps->exporting.Start(cachedNetlist); };
    const QList<Step> netlistSteps = versal ? QList{exportFiles, insert} : QList{insert, constrain};
    const QList<Step> rtlSteps = versal ? QList{exportFiles} : QList{constrain, exportFiles};
    for (const Step &step : netlistFlow ? netlistSteps : rtlSteps) {
        if (const int code = cancelled ? 0 : step())
            return code;
    }
    return 0;
}

bool RunInsertionThread::IsExported() const { return !netlistFlow && steps->exporting.HasCore(); }

/// The core is whole in the design, or its netlist in the output folder. So the project gets it, unless it
/// describes another one by now. False when the run was cancelled before; later, only the implementation can
/// be.
bool RunInsertionThread::TakeUpCore()
{
    QString changed;
    bool namesFit = true;
    bool inTime = false;
    RunInGuiThread([&] {
        inTime = !cancelled || (IsExported() && !abandoned);
        if (!inTime)
            return;
        inserting = false;
        CfgDBCoreInsertion &core = project.Plan().coreInsertion;
        const CfgDBCoreInsertion &built = announced->coreInsertion;
        CfgDBLinkSettings link = *core.LinkSettings();
        SetForRun(link);
        link.RefClockSettings()->SetRefClockShared(
            built.LinkSettings()->RefClockSettings()->RefClockShared());
        if (!HaveSameNets(*core.CaptureUnits(), *built.CaptureUnits(), netlistFlow))
            changed = tr("The capture units were changed while their core was built.");
        else if (link != *built.LinkSettings())
            changed = tr("The link settings were changed while their core was built.");

        namesFit = project.States().IsInserted(*announced);
        if (changed.isEmpty()) {
            *core.LinkSettings() = link;
            core.SetUuid(built.Uuid());
            core.SetEcoId(0);
        }
        saveProject();
    });
    if (!changed.isEmpty())
        Say(changed + ' ' +
                tr("The project keeps the UUID of its former core; an archive describes the new one."),
            LogMessage::Warning, false);
    if (!namesFit)
        Say(tr("This core came from the cache, and an earlier bitstream has it with other nets. The names of "
               "its waves are right once the new bitstream is loaded."),
            LogMessage::Warning, false);
    return inTime;
}

/// Then the project is as before the run, but for what the engineer has done since.
bool RunInsertionThread::TakeOut()
{
    if (!steps->insertion->TakeOut())
        return false;
    if (announced) {
        ChangeProject([&](MainAppCfgDB &real) {
            if (real.States().WithdrawCore(announced->coreInsertion.Id()))
                saveProject();
        });
    }
    return true;
}

void RunInsertionThread::LogOutcome(int result, bool stopped, bool leftWhole)
{
    const QString what = netlistFlow ? "Zembrel IP insertion" : "Zembrel IP generation";
    const QString rest =
        leftWhole ? QString()
                  : tr("\nThe debug core may still be in the design. Please open the design anew.");
    if (stopped)
        Say(tr("%1 cancelled.").arg(what) + rest, LogMessage::Info, true);
    else if (result == 0)
        Say(tr("%1 completed successfully.").arg(what), LogMessage::Info, !implement);
    else // one box is enough
        Say(tr("%1 failed. ").arg(what) + ReturnMessages::GetInstance()->LongMsg(result) +
                (explained || toolError.isEmpty() ? "" : "\n\n" + toolError) + rest,
            LogMessage::Error, !explained || !leftWhole);
}

int RunInsertionThread::Implement()
{
    const int result = steps->implementation.Run();
    if (cancelled)
        Say(tr("Implementation cancelled.\n"
               "The debug core is in the design. Please implement it in Vivado, or open the design anew "
               "before another insertion."),
            LogMessage::Info, true);
    else if (const QString &shortfall = steps->implementation.Shortfall(); !shortfall.isEmpty())
        Say(tr("Implementation completed, with this result:\n%1").arg(shortfall), LogMessage::Warning, true);
    else if (result == 0)
        Say(tr("Implementation completed successfully."), LogMessage::Info, true);
    else
        Say(tr("Implementation failed. \nPlease refer to the Vivado log window for more information."),
            LogMessage::Error, true);
    return result;
}

/// The steps of an abandoned run fail, since their shell is taken away. That is no news, least of all to the
/// next project.
void RunInsertionThread::Say(const QString &text, LogMessage::Type type, bool msgBox)
{
    if (abandoned)
        return;
    if (type == LogMessage::Error && msgBox)
        explained = true;
    else if (type == LogMessage::Error && toolError.isEmpty() && text.startsWith("ERROR:"))
        toolError = text.section('\n', 0, 0);
    EmitLog(text, type, msgBox);
}
