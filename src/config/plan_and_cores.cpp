#include "config/plan_and_cores.h"

#include "config/storage/xml_attributes.h"
#include "config/use_of_former_core.h"

namespace
{
const char planElement[] = "Plan";
const char replacedName[] = "Replaced";

QList<quint64> SamplingFrequencies(const ProjectSections &state)
{
    QList<quint64> all;
    for (int u = 0; u < state.coreInsertion.CaptureUnits()->NrOfCaptureUnits(); ++u)
        all += state.coreInsertion.CaptureUnits()->CaptureUnitByIndex(u)->SamplingFrequency();
    return all;
}

/// The engineer may have told them since the core was built.
void TakeSamplingFrequencies(const ProjectSections &built, const ProjectSections &core)
{
    const CfgDBCaptureUnits &units = *core.coreInsertion.CaptureUnits();
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u)
        units.CaptureUnitByIndex(u)->SetSamplingFrequency(
            built.coreInsertion.CaptureUnits()->CaptureUnitByIndex(u)->SamplingFrequency());
}
} // namespace

void PlanAndCores::Reset()
{
    plan.Reset();
    *plan.coreInsertion.EcoFlow() = {};
    core.reset();
    coreIsOutdated = false;
    restored.reset();
    archives.Reset();
}

CoreId PlanAndCores::CoreToDebug() const
{
    if (restored)
        return *restored;
    const CoreId &inFpga = archives.CoreInFpga();
    if (!inFpga.IsNull() && (archives.Record(inFpga) || inFpga == DebuggedCore()))
        return inFpga;
    const MainAppCfgArchive *const last = archives.LastRecord();
    return last ? last->CoreInsertion()->Id() : DebuggedCore();
}

/// Whether nothing was planned since the debugged core was inserted.
bool PlanAndCores::PlanIsCore() const
{
    return core && plan.coreInsertion == core->coreInsertion && archives.IsInserted(plan.coreInsertion);
}

void PlanAndCores::IsReported(const CoreId &inFpga)
{
    if (inFpga.IsNull() || (!archives.Record(inFpga) && inFpga != DebuggedCore()))
        return;
    archives.SetCoreInFpga(inFpga);
    restored.reset();
}

/// Even if the engineer has removed it: the FPGA may have the core again.
void PlanAndCores::KeepCore()
{
    if (!core || coreIsOutdated)
        return;
    core->DropUnusedProbes();
    archives.SetRecord(*core);
}

void PlanAndCores::FollowCoreToDebug()
{
    const CoreId next = CoreToDebug();
    KeepCore();
    coreIsOutdated = false;
    const MainAppCfgArchive *const record = archives.Record(next);
    if (!record)
        core.reset();
    else
        (core ? *core : core.emplace()).TakeWhole(record->Sections());
}

void PlanAndCores::PlanIsEdited(bool netsKnown)
{
    const CfgDBCaptureUnits &units = *plan.coreInsertion.CaptureUnits();
    plan.designDebugging.UpdateCfg(units);
    if (core && plan.coreInsertion.Uuid() == core->coreInsertion.Uuid() &&
        SamplingFrequencies(plan) != SamplingFrequencies(*core) && // else each edit would compare all nets
        HaveSameNets(units, *core->coreInsertion.CaptureUnits(), netsKnown))
        TakeSamplingFrequencies(plan, *core);
}

bool PlanAndCores::IsInserted(const ProjectSections &built, bool netsKnown)
{
    const CoreId id = built.coreInsertion.Id();
    KeepCore();
    std::unique_ptr<MainAppCfgArchive> added = archives.WithdrawCore(built);
    const MainAppCfgArchive *const former = archives.Record(id); // of a core from the cache
    const bool known = former && former->IsRecord();
    const bool sameNets = known && HaveSameNets(*former->CoreInsertion()->CaptureUnits(),
                                                *built.coreInsertion.CaptureUnits(), netsKnown);
    if (sameNets) {
        archives.MoveRecordToEnd(id);
        TakeSamplingFrequencies(built, former->Sections());
        TakeSamplingFrequencies(built, StateOf(id));
    } else {
        ProjectSections record = built;
        record.designDebugging.Reset();
        TakeUseOf(Debugged(), record, netsKnown);
        record.designDebugging.ForgetAllWaves();
        if (!added)
            added = std::make_unique<MainAppCfgArchive>(record);
        added->SetSections(record);
        if (known && former->Name().isEmpty())
            archives.RemoveArchive(archives.IndexOfArchive(former));
        archives.AddRecord(std::move(added));
        coreIsOutdated |= id == DebuggedCore();
    }
    restored.reset();
    archives.RemoveOldest(DebuggedCore());
    return sameNets || !known;
}

bool PlanAndCores::HadEco(const CoreId &former, const std::function<void(ProjectSections &)> &change,
                          bool netsKnown)
{
    StoreCore();
    ProjectSections state;
    state.TakeWhole(StateOf(former));
    if (!archives.Record(former))
        archives.SetRecord(state); // the FPGA has it until the next bitstream is loaded
    const CfgDBCaptureUnits &units = *state.coreInsertion.CaptureUnits();
    const CfgDBCaptureUnits &plannedUnits = *plan.coreInsertion.CaptureUnits();
    const bool planFollows =
        plan.coreInsertion.Uuid() == former.uuid && HaveSameNets(plannedUnits, units, netsKnown);
    state.probes.KeepIdsOf(plan.probes);
    change(state);
    plan.probes.KeepIdsOf(state.probes);
    if (planFollows) {
        change(plan);
        if (netsKnown)
            TakeChosenBits(plannedUnits, units);
    } else if (plan.coreInsertion.Uuid() == former.uuid) {
        plan.coreInsertion.SetEcoId(state.coreInsertion.EcoId());
    }
    state.designDebugging.ForgetAllWaves();
    archives.AddRecord(std::make_unique<MainAppCfgArchive>(state));
    restored.reset();
    archives.RemoveOldest(core ? DebuggedCore() : former);
    return planFollows;
}

const ProjectSections &PlanAndCores::StateOf(const CoreId &wanted) const
{
    const bool isDebugged = wanted == DebuggedCore() && !coreIsOutdated;
    const MainAppCfgArchive *const record = isDebugged ? nullptr : archives.Record(wanted);
    return record ? record->Sections() : Debugged();
}

void PlanAndCores::AddArchive(const ProjectSections &state, bool inserted)
{
    auto archive = std::make_unique<MainAppCfgArchive>(state);
    if (inserted)
        archives.AddRecord(std::move(archive));
    else
        archives.AddArchive(std::move(archive));
    archives.RemoveOldest(DebuggedCore());
}

void PlanAndCores::AddSnapshot(const ProjectSections &state, const QString &name)
{
    auto archive = std::make_unique<MainAppCfgArchive>(state);
    archive->SetName(name);
    archive->SetImplemented(archives.IsInserted(state.coreInsertion));
    archives.AddArchive(std::move(archive));
    archives.RemoveOldest(DebuggedCore());
}

void PlanAndCores::StoreCore()
{
    const MainAppCfgArchive *const record = core ? archives.Record(DebuggedCore()) : nullptr;
    if (record && record->IsRecord())
        KeepCore();
}

void PlanAndCores::Restore(const MainAppCfgArchive &archive)
{
    KeepCore();
    ProjectSections state;
    state.TakeWhole(archive.Sections());
    plan.DropUnusedProbes();
    const auto holds = [](const MainAppCfgArchive &item, const ProjectSections &wanted) {
        return item.Sections() == wanted && item.DesignDebugging()->HasMemoryOf(wanted.designDebugging);
    };
    if (!PlanIsCore() && archives.IndexOf([&](auto &item) { return holds(item, plan); }) < 0) {
        archives.GrowMaximum(archives.NrOfArchives() + 1);
        AddSnapshot(plan, replacedName);
    }
    restored = archive.Implemented() ? state.coreInsertion.Id() : CoreId();
    if (archive.Implemented()) {
        MainAppCfgArchive *const record = archives.Archive(archives.IndexOfRecord(*restored));
        if (record->IsRecord() && record->Name().isEmpty() && !holds(*record, state))
            archives.Rename(*record, replacedName); // so the restored state follows it
        archives.SetRecord(state);
        (core ? *core : core.emplace()).TakeWhole(state);
    } else {
        core.reset();
    }
    coreIsOutdated = false;
    plan.TakeWhole(state);
}

void PlanAndCores::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder)
{
    plan.DropUnusedProbes();
    if (core) {
        StoreCore();
        core->DropUnusedProbes();
        *core->coreInsertion.EcoFlow() = *plan.coreInsertion.EcoFlow(); // the project has but one
    }
    StateOf(DebuggedCore()).CfgToDoc(xml, projectFolder);
    if (core && !PlanIsCore())
        WriteElement(xml, planElement, [&](auto) { plan.CfgToDoc(xml, projectFolder); });
    archives.CfgToDoc(xml, projectFolder);
}

void PlanAndCores::DocToCfg(const XmlElement &element, const QString &projectFolder, bool skipArchives,
                            bool netsKnown)
{
    bool hasPlan = false;
    bool marksRecords = false;
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "Archives") {
            marksRecords = !skipArchives && archives.DocToCfg(child, projectFolder);
        } else if (child.Name() == planElement) {
            if (skipArchives)
                continue;
            hasPlan = true;
            core.emplace().TakeWhole(plan);
            const CfgDBEcoFlow options = *plan.coreInsertion.EcoFlow();
            plan.Reset();
            for (const XmlElement &section : child.Children())
                plan.DocToCfg(section, projectFolder);
            *plan.coreInsertion.EcoFlow() = options;
        } else {
            plan.DocToCfg(child, projectFolder);
        }
    }
    // Older files may lack the settings of a capture unit, and have one state for both, plan and core.
    plan.designDebugging.UpdateCfg(*plan.coreInsertion.CaptureUnits());
    if (!hasPlan && marksRecords && archives.IsInserted(plan.coreInsertion)) // see PlanIsCore()
        core.emplace().TakeWhole(plan);
    const bool isOld = !skipArchives && !hasPlan && !marksRecords && !plan.coreInsertion.Id().IsNull();
    if (isOld) {
        const MainAppCfgArchive *const record = archives.Record(plan.coreInsertion.Id());
        core.emplace().TakeWhole(record ? record->Sections() : plan);
        if (record)
            TakeUseOf(plan, *core, netsKnown);
    }
    if (core)
        core->designDebugging.UpdateCfg(*core->coreInsertion.CaptureUnits());
    if (!marksRecords)
        StoreCore(); // or that would look like a change later
    if (isOld && archives.Record(archives.CoreInFpga()))
        FollowCoreToDebug();
    else if (CoreToDebug() != DebuggedCore())
        restored = DebuggedCore();
    archives.RemoveOldest(DebuggedCore());

    // The ids tell a probe that was renamed after an insertion from one that took its place.
    if (core)
        plan.probes.KeepIdsOf(core->probes);
    for (int i = 0; i < archives.NrOfArchives(); ++i)
        plan.probes.KeepIdsOf(archives.Archive(i)->Sections().probes);
}
