#include "config/plan_and_cores.h"

#include "config/nets_of_core.h"
#include "config/storage/xml_attributes.h"
#include "config/use_of_former_core.h"
#include "foundation/logging/user_feedback.h"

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
void TakeSamplingFrequencies(const ProjectSections &built, ProjectSections &core)
{
    CfgDBCaptureUnits &units = *core.coreInsertion.CaptureUnits();
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u)
        units.CaptureUnitByIndex(u)->SetSamplingFrequency(
            built.coreInsertion.CaptureUnits()->CaptureUnitByIndex(u)->SamplingFrequency());
}

std::shared_ptr<MainAppCfgArchive> MakeRecord(const ProjectSections &core)
{
    return std::make_shared<MainAppCfgArchive>(core, MainAppCfgArchive::Kind::Record);
}

bool HasUse(const ProjectSections &core) { return core.designDebugging.NrOfCaptureUnits() > 0; }

/// Memory and captures included, which a comparison leaves out.
bool AreEqual(const ProjectSections &state, const ProjectSections &other)
{
    return state == other && state.designDebugging.HasMemoryAndCapturesOf(other.designDebugging);
}
} // namespace

void PlanAndCores::Reset()
{
    plan.Reset();
    *plan.coreInsertion.EcoFlow() = {};
    archives.Reset();
    core.reset();
    next = {};
}

/// Null when the project doesn't know the core. The debugged one may have lost its record, and have snapshots
/// yet.
const MainAppCfgArchive *PlanAndCores::RecordOf(const CoreId &wanted) const
{
    const MainAppCfgArchive *const record = archives.OfCore(wanted);
    return core && wanted == DebuggedCore() && !(record && record->IsRecord()) ? core.get() : record;
}

void PlanAndCores::IsReported(const CoreId &inFpga)
{
    if (inFpga.IsNull() || !RecordOf(inFpga))
        return;
    archives.SetCoreInFpga(inFpga);
    next = inFpga;
}

bool PlanAndCores::HasCoreToFollow() const
{
    const MainAppCfgArchive *const record = RecordOf(next);
    return record && record != core.get();
}

/// What the engineer has restored is debugged no longer.
void PlanAndCores::GoOnWithCoreInFpga()
{
    const MainAppCfgArchive *const last = archives.LastRecord();
    if (RecordOf(archives.CoreInFpga()))
        next = archives.CoreInFpga();
    else if (last)
        next = last->CoreInsertion()->Id();
}

/// Even if the engineer has removed it: the FPGA may have the core again.
void PlanAndCores::PutDebuggedBack()
{
    if (core && RecordOf(DebuggedCore()) == core.get() && archives.IndexOfArchive(core.get()) < 0)
        archives.PutBack(core);
}

void PlanAndCores::FollowCoreToDebug()
{
    if (!HasCoreToFollow())
        return;
    const std::shared_ptr<MainAppCfgArchive> record = archives.RecordToEdit(next);
    if (ProjectSections &state = record->Sections(); !HasUse(state)) {
        for (const QString &probe : TakeUseOf(Debugged(), state, netsKnown))
            emit UserFeedback::GetInstance()->ShowLogMessage(
                QString("The condition on %1 was left out: this core can't test it there.").arg(probe),
                LogMessage::Warning);
        state.designDebugging.ForgetAllWaves(record->Inserted());
    }
    PutDebuggedBack();
    core = record;
    plan.designDebugging.Reset();
}

void PlanAndCores::PlanIsEdited()
{
    const CfgDBCaptureUnits &units = *plan.coreInsertion.CaptureUnits();
    if (!Core())
        plan.designDebugging.UpdateCfg(units);
    else if (plan.coreInsertion.Id() == DebuggedCore() &&
             SamplingFrequencies(plan) !=
                 SamplingFrequencies(Debugged()) && // else each edit would compare all nets
             HaveSameNets(units, *Debugged().coreInsertion.CaptureUnits(), netsKnown))
        TakeSamplingFrequencies(plan, Debugged());
}

bool PlanAndCores::IsInserted(const ProjectSections &built)
{
    const CoreId id = built.coreInsertion.Id();
    PutDebuggedBack();
    std::shared_ptr<MainAppCfgArchive> added = archives.WithdrawCore(built, true);
    MainAppCfgArchive *const former = archives.OfCore(id); // of a core from the cache
    const bool known = former && former->IsRecord();
    const bool sameNets = known && HaveSameNets(*former->CoreInsertion()->CaptureUnits(),
                                                *built.coreInsertion.CaptureUnits(), netsKnown);
    if (sameNets) {
        archives.MoveRecordToEnd(id);
        TakeSamplingFrequencies(built, former->Sections());
    } else {
        if (!added)
            added = MakeRecord(built);
        added->SetKind(MainAppCfgArchive::Kind::Record);
        added->SetSections(PlanOf(built, netsKnown));
        archives.AddArchive(added);
    }
    GoOnWithCoreInFpga();
    archives.RemoveOldest(DebuggedCore());
    return sameNets || !known;
}

bool PlanAndCores::HadEco(const CoreId &former, const std::function<void(ProjectSections &)> &change)
{
    PutDebuggedBack();
    if (!archives.OfCore(former))
        archives.AddArchive(MakeRecord(StateOf(former)));
    const ProjectSections &state = StateOf(former);
    const bool planFollows = HaveSameNets(*plan.coreInsertion.CaptureUnits(),
                                          *state.coreInsertion.CaptureUnits(), netsKnown);
    ProjectSections changed = PlanOf(state, netsKnown), named = state;
    change(changed);
    change(named);
    // In the RTL flow some pins have a net now. In the other one the probes are called after their nets,
    // unless debugging has given them other names.
    if (!netsKnown || changed.coreInsertion != named.coreInsertion)
        changed.coreInsertion.CaptureUnits()->KeepNets();
    changed.probes = named.probes;
    changed.coreInsertion.UpdateProbes(named.coreInsertion, changed.probes);
    changed.designDebugging.Reset();
    if (planFollows) {
        plan.coreInsertion.SetUuid(former.uuid); // it may have been restored from another core with these nets
        change(plan);
    }
    archives.AddArchive(MakeRecord(changed));
    GoOnWithCoreInFpga();
    archives.RemoveOldest(DebuggedCore());
    return planFollows;
}

ProjectSections &PlanAndCores::StateOf(const CoreId &wanted)
{
    const MainAppCfgArchive *const record = RecordOf(wanted);
    return record && record != core.get() ? archives.OfCore(wanted)->Sections() : Debugged();
}

void PlanAndCores::AddArchive(const ProjectSections &state, bool inserted)
{
    if (!inserted)
        return archives.AddArchive(std::make_shared<MainAppCfgArchive>(state));
    archives.AddArchive(MakeRecord(state));
    GoOnWithCoreInFpga();
}

void PlanAndCores::AddSnapshot(const ProjectSections &state, const QString &name)
{
    const MainAppCfgArchive *const record = RecordOf(state.coreInsertion.Id());
    const bool isInserted = record && IsPlanOf(state, record->Sections(), netsKnown);
    const auto archive = std::make_shared<MainAppCfgArchive>(
        state, isInserted ? MainAppCfgArchive::Kind::Snapshot : MainAppCfgArchive::Kind::Idea);
    archive->SetName(name);
    archives.AddArchive(archive);
}

void PlanAndCores::AddSnapshotOfPlan(const QString &name)
{
    const MainAppCfgArchive *const own = Core() ? RecordOf(plan.coreInsertion.Id()) : nullptr;
    if (!Core())
        return AddSnapshot(plan, name);
    if (own && HasUse(own->Sections()) && IsPlanOf(plan, own->Sections(), netsKnown))
        return AddSnapshot(own->Sections(), name);
    ProjectSections state = plan;
    TakeUseOf(Debugged(), state, netsKnown);
    state.designDebugging.ForgetAllWaves();
    AddSnapshot(state, name);
}

void PlanAndCores::Rename(MainAppCfgArchive &archive, const QString &name)
{
    if (&archive == core.get() && !name.isEmpty())
        archives.KeepCopy(archive, name);
    else
        archives.Rename(archive, name);
}

void PlanAndCores::Restore(const MainAppCfgArchive &archive)
{
    PutDebuggedBack();
    const ProjectSections state = archive.Sections();
    const bool isCore = archive.Implemented();
    plan.DropUnusedProbes();
    const auto holdsPlan = [&](const MainAppCfgArchive &item) {
        return Core() ? IsPlanOf(plan, item.Sections(), netsKnown) : AreEqual(plan, item.Sections());
    };
    if (archives.IndexOf(holdsPlan) < 0)
        AddSnapshotOfPlan(replacedName);
    if (isCore) {
        next = state.coreInsertion.Id();
        const std::shared_ptr<MainAppCfgArchive> record = archives.RecordToEdit(next);
        const auto holdsUse = [&](const MainAppCfgArchive &item) {
            return &item != record.get() && AreEqual(item.Sections(), record->Sections());
        };
        if (HasUse(record->Sections()) && HasUse(state) && !AreEqual(record->Sections(), state) &&
            archives.IndexOf(holdsUse) < 0)
            archives.KeepCopy(*record, replacedName);
        if (HasUse(state)) // else it was archived before its use
            record->SetSections(state);
        FollowCoreToDebug();
    }
    plan = Core() ? PlanOf(state, netsKnown) : state;
}

void PlanAndCores::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder)
{
    plan.DropUnusedProbes();
    if (Core()) {
        Debugged().DropUnusedProbes();
        *Debugged().coreInsertion.EcoFlow() = *plan.coreInsertion.EcoFlow(); // the project has but one
    }
    Debugged().CfgToDoc(xml, projectFolder);
    if (Core())
        WriteElement(xml, planElement, [&](auto) { plan.CfgToDoc(xml, projectFolder); });
    archives.CfgToDoc(xml, projectFolder);
}

void PlanAndCores::DocToCfg(const XmlElement &element, const QString &projectFolder, bool skipArchives)
{
    ProjectSections debugged;
    bool hasPlan = false;
    bool marksRecords = false;
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "Archives") {
            marksRecords = !skipArchives && archives.DocToCfg(child, projectFolder);
        } else if (child.Name() == planElement) {
            if (skipArchives)
                continue;
            hasPlan = true;
            debugged = plan;
            const CfgDBEcoFlow options = *plan.coreInsertion.EcoFlow();
            plan.Reset();
            for (const XmlElement &section : child.Children())
                plan.DocToCfg(section, projectFolder);
            *plan.coreInsertion.EcoFlow() = options;
        } else {
            plan.DocToCfg(child, projectFolder);
        }
    }
    plan.designDebugging.UpdateCfg(*plan.coreInsertion.CaptureUnits()); // older files may lack some
    if (!skipArchives)
        TakeUpDebugged(hasPlan ? debugged : plan, hasPlan, !hasPlan && !marksRecords);
}

/// Of a file that was just read. Older ones have one state for both, plan and core, and the core's archive
/// may lag behind that.
void PlanAndCores::TakeUpDebugged(const ProjectSections &debugged, bool hasPlan, bool isOld)
{
    next = debugged.coreInsertion.Id();
    if (hasPlan || (isOld && !next.IsNull())) {
        const MainAppCfgArchive *const record = archives.OfCore(next);
        const bool hasRecord =
            record && record->IsRecord() && (isOld || IsPlanOf(debugged, record->Sections(), netsKnown));
        core = hasRecord ? archives.RecordToEdit(next) : MakeRecord(debugged);
        ProjectSections &state = core->Sections();
        if (hasRecord && isOld)
            TakeUseOf(debugged, state, netsKnown);
        else
            state = debugged;
        state.designDebugging.UpdateCfg(*state.coreInsertion.CaptureUnits());
        if (!hasPlan)
            plan = PlanOf(plan, netsKnown);
        plan.designDebugging.Reset();
    }
    CfgDBCaptureUnits &known = *Debugged().coreInsertion.CaptureUnits();
    QList<CfgDBCaptureUnits *> cores = {&known, plan.coreInsertion.CaptureUnits()};
    for (int i = 0; i < archives.NrOfArchives(); ++i)
        cores += archives.Archive(i)->Sections().coreInsertion.CaptureUnits();
    for (CfgDBCaptureUnits *units : std::as_const(cores))
        ShareIdentities(known, *units, netsKnown);
    if (!Core())
        GoOnWithCoreInFpga();
    FollowCoreToDebug();
}
