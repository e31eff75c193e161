#include "config/plan_and_cores.h"

#include "config/nets_of_core.h"
#include "config/storage/xml_attributes.h"
#include "config/use_of_former_core.h"
#include "config/waves_of_core.h"
#include "foundation/logging/user_feedback.h"

namespace
{
const char planElement[] = "Plan";
const char replacedName[] = "Replaced";

using Kind = MainAppCfgArchive::Kind;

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

void Warn(const QString &text, const QString &probe)
{
    emit UserFeedback::GetInstance()->ShowLogMessage(text.arg(probe), LogMessage::Warning);
}

bool HasUse(const ProjectSections &core) { return core.designDebugging.NrOfCaptureUnits() > 0; }

bool HaveSameNets(const ProjectSections &state, const ProjectSections &other, bool netsKnown)
{
    return ::HaveSameNets(*state.coreInsertion.CaptureUnits(), *other.coreInsertion.CaptureUnits(),
                          netsKnown);
}

/// What an engineering change makes of a core: the probes get other nets, and keep the names that debugging
/// has given them. Its use begins later.
ProjectSections AfterEco(const ProjectSections &former, const std::function<void(ProjectSections &)> &change,
                         bool netsKnown)
{
    ProjectSections core = PlanOf(former, netsKnown), named = former;
    change(core);
    change(named);
    // In the RTL flow some pins have a net now. In the other one the probes are called after their nets,
    // unless debugging has given them other names.
    if (!netsKnown || core.coreInsertion != named.coreInsertion)
        core.coreInsertion.CaptureUnits()->KeepNets();
    core.probes = named.probes;
    core.coreInsertion.UpdateProbes(named.coreInsertion, core.probes);
    core.designDebugging.Reset();
    return core;
}

/// Of a core that has none yet.
void BeginUse(MainAppCfgArchive &record, const ProjectSections &former, bool netsKnown)
{
    ProjectSections &core = record.Sections();
    for (const QString &probe : TakeUseOf(former, core, netsKnown))
        Warn("The condition on %1 was left out: this core can't test it there.", probe);
    core.designDebugging.ForgetAllWaves(record.InsertionTime());
}

/// What a core begins with: the use of the debugged one. After an engineering change it comes by way of the
/// core as it was inserted, where that can take it all: a condition whose net was taken away has to go then,
/// and not to another data group that had this net already. Without nets no condition changes its group.
ProjectSections FormerUse(const CoreId &core, const PlanAndCores &states, bool netsKnown)
{
    const MainAppCfgArchive *const inserted = states.Archives().OfCore({core.uuid, 0});
    if (!netsKnown || core.ecoId == 0 || !inserted || states.DebuggedCore().uuid == core.uuid)
        return states.Debugged();
    ProjectSections between = PlanOf(inserted->Sections(), netsKnown);
    return TakeUseOf(states.Debugged(), between, netsKnown).isEmpty() ? between : states.Debugged();
}

void ReadSections(ProjectSections &state, const XmlElement &element, const QString &projectFolder)
{
    for (const XmlElement &child : element.Children())
        state.DocToCfg(child, projectFolder);
    state.designDebugging.UpdateCfg(*state.coreInsertion.CaptureUnits()); // older files may lack some
}
} // namespace

void PlanAndCores::Reset()
{
    plan.Reset();
    *plan.coreInsertion.EcoFlow() = {};
    archives.Reset();
    next = {};
    restored = {};
}

void PlanAndCores::IsReported(const CoreId &inFpga)
{
    if (inFpga.IsNull() || !archives.OfCore(inFpga))
        return;
    archives.SetCoreInFpga(inFpga);
    next = inFpga;
}

/// What the engineer has restored is debugged no longer.
void PlanAndCores::GoOnWithCoreInFpga()
{
    if (archives.OfCore(archives.CoreInFpga()))
        next = archives.CoreInFpga();
    else if (const MainAppCfgArchive *const last = archives.LastRecord())
        next = last->CoreInsertion()->Id();
}

bool PlanAndCores::HasCoreToFollow() const
{
    const MainAppCfgArchive *const archive = archives.OfCore(next);
    return archive && archive != archives.DebuggedRecord();
}

/// The last one of this core with these nets. Null where the engineer has removed it.
MainAppCfgArchive *PlanAndCores::RecordWithNetsOf(const ProjectSections &state)
{
    return archives.Archive(archives.LastIndexOf([&](const MainAppCfgArchive &archive) {
        return archive.IsRecord() && archive.CoreInsertion()->Id() == state.coreInsertion.Id() &&
               HaveSameNets(archive.Sections(), state, netsKnown);
    }));
}

void PlanAndCores::FollowCoreToDebug()
{
    if (!HasCoreToFollow())
        return;
    MainAppCfgArchive &record = RecordToEdit(next);
    if (!HasUse(record.Sections()))
        BeginUse(record, FormerUse(next, *this, netsKnown), netsKnown);
    if (next == restored)
        restored = {}; // what was planned from it has come
    archives.SetDebuggedRecord(&record);
    plan.designDebugging.Reset();
    if (netsKnown) // the record has the names that were given before there was a core
        ForgetNames(plan, netsKnown);
}

void PlanAndCores::PlanIsEdited()
{
    ProjectSections &core = Debugged();
    if (!Core()) {
        const auto before = plan.designDebugging.Conditions();
        plan.designDebugging.UpdateCfg(*plan.coreInsertion.CaptureUnits());
        const auto after = plan.designDebugging.Conditions();
        for (const auto &[condition, probe] : before.asKeyValueRange()) {
            if (!after.contains(condition))
                Warn("The condition on %1 was removed, since this probe has gone.", probe);
        }
    } else if (plan.coreInsertion.Id() == DebuggedCore() &&
               SamplingFrequencies(plan) != SamplingFrequencies(core) && // else each edit compares all nets
               HaveSameNets(plan, core, netsKnown))
        TakeSamplingFrequencies(plan, core);
}

void PlanAndCores::AnnounceCore(const ProjectSections &built)
{
    WithdrawCore(built.coreInsertion.Id()); // the program may have ended in the middle of a run
    archives.AddArchive(built, Kind::Announced);
}

bool PlanAndCores::WithdrawCore(const CoreId &announced)
{
    const int index = archives.IndexOfCore(announced, Kind::Announced);
    MainAppCfgArchive *const archive = archives.Archive(index);
    if (!archive)
        return false;
    if (archive->Name().isEmpty())
        archives.RemoveArchive(index);
    else
        archive->SetKind(Kind::Idea);
    return true;
}

bool PlanAndCores::IsInserted(const ProjectSections &built)
{
    const CoreId id = built.coreInsertion.Id();
    const MainAppCfgArchive *const former = archives.OfCore(restored); // the new one may have its id
    const int announced = archives.IndexOfCore(id, Kind::Announced);
    const QString name = announced < 0 ? QString() : archives.Archive(announced)->Name();
    archives.RemoveArchive(announced);

    MainAppCfgArchive *record = archives.RecordOf(id);
    const bool netsFit = !record || HaveSameNets(record->Sections(), built, netsKnown);
    if (record && netsFit) { // it came from the cache
        archives.MoveToEnd(*record);
        TakeSamplingFrequencies(built, record->Sections());
    } else {
        record = &archives.AddArchive(PlanOf(built, netsKnown), Kind::Record);
        record->SetInsertionTime(NextCaptureTime(*this));
    }
    // While the FPGA has the restored core, what is still edited there comes along later, as always.
    if (former) {
        if (restored != archives.CoreInFpga() && HasUse(former->Sections()) && !HasUse(record->Sections()))
            BeginUse(*record, former->Sections(), netsKnown);
        restored = id;
    }
    if (!name.isEmpty())
        archives.Rename(*record, name);
    GoOnWithCoreInFpga();
    archives.RemoveOldest();
    return netsFit;
}

bool PlanAndCores::HadEco(const CoreId &former, const std::function<void(ProjectSections &)> &change)
{
    const ProjectSections &state = RecordToEdit(former).Sections();
    const ProjectSections changed = AfterEco(state, change, netsKnown);
    const bool planFollows = HaveSameNets(plan, state, netsKnown);
    if (planFollows) {
        plan.coreInsertion.SetUuid(former.uuid); // it may be restored from another core with these nets
        change(plan);
    }
    archives.AddArchive(changed, Kind::Record);
    if (former == restored)
        restored = changed.coreInsertion.Id();
    GoOnWithCoreInFpga();
    archives.RemoveOldest();
    return planFollows;
}

const ProjectSections &PlanAndCores::StateOf(const CoreId &wanted) const
{
    const MainAppCfgArchive *const archive = archives.OfCore(wanted);
    return archive ? archive->Sections() : Debugged();
}

MainAppCfgArchive &PlanAndCores::RecordToEdit(const CoreId &core)
{
    MainAppCfgArchive *const record = archives.RecordOf(core);
    return record ? *record : archives.AddArchive(StateOf(core), Kind::Record);
}

void PlanAndCores::AddArchive(const ProjectSections &state, bool inserted)
{
    archives.AddArchive(state, inserted ? Kind::Record : Kind::Idea);
    if (inserted)
        GoOnWithCoreInFpga();
}

void PlanAndCores::AddSnapshot(const ProjectSections &state, const QString &name)
{
    const MainAppCfgArchive *const core = archives.OfCore(state.coreInsertion.Id());
    const bool isInserted = core && IsPlanOf(state, core->Sections(), netsKnown);
    archives.AddArchive(state, isInserted ? Kind::Snapshot : Kind::Idea, name);
}

void PlanAndCores::AddSnapshotOfPlan(const QString &name)
{
    if (!Core())
        return AddSnapshot(plan, name);
    const MainAppCfgArchive *const own = archives.OfCore(plan.coreInsertion.Id());
    if (own && HasUse(own->Sections()) && IsPlanOf(plan, own->Sections(), netsKnown))
        return AddSnapshot(own->Sections(), name);
    ProjectSections state = plan;
    TakeUseOf(Debugged(), state, netsKnown);
    state.designDebugging.ForgetAllWaves();
    AddSnapshot(state, name);
}

void PlanAndCores::Restore(const MainAppCfgArchive &archive)
{
    const ProjectSections state = archive.Sections(); // as it is now: debugging may come to this very one
    plan.DropUnusedProbes();
    const auto holdsPlan = [&](const MainAppCfgArchive &item) {
        return Core() ? IsPlanOf(plan, item.Sections(), netsKnown) : plan == item.Sections();
    };
    if (archives.IndexOf(holdsPlan) < 0)
        AddSnapshotOfPlan(replacedName);
    restored = {};
    if (archive.Implemented())
        RestoreCore(state);
    archives.SetChanged(true); // it may be only the next core that begins otherwise
    plan = Core() ? PlanOf(state, netsKnown) : state;
}

/// Debugging goes over to the core first, so that what gives way there is whole.
void PlanAndCores::RestoreCore(const ProjectSections &state)
{
    next = state.coreInsertion.Id();
    if (MainAppCfgArchive *const record = RecordWithNetsOf(state); !record)
        archives.AddArchive(state, Kind::Record);
    else if (record != archives.RecordOf(next))
        archives.MoveToEnd(*record);
    FollowCoreToDebug();
    const ProjectSections former = Debugged();
    const auto holdsFormer = [&](const MainAppCfgArchive &item) { return item.Sections() == former; };
    if (HasUse(state)) { // else it was archived before its use
        archives.DebuggedRecord()->SetSections(state);
        restored = next;
    }
    if (archives.IndexOf(holdsFormer) < 0)
        archives.AddArchive(former, Kind::Snapshot, replacedName);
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
        WriteElement(xml, planElement, [&](auto attribute) {
            if (!restored.IsNull()) {
                attribute("RestoredUuid", restored.uuid.toString());
                attribute("RestoredEcoId", restored.ecoId, LeaveOutWhenZero);
            }
            plan.CfgToDoc(xml, projectFolder);
        });
    archives.CfgToDoc(xml, projectFolder);
}

void PlanAndCores::DocToCfg(const XmlElement &element, const QString &projectFolder, bool skipArchives)
{
    ReadSections(plan, element, projectFolder);
    if (skipArchives)
        return;
    std::optional<ProjectSections> debugged;
    bool marksRecords = false;
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "Archives") {
            marksRecords = archives.DocToCfg(child, projectFolder);
        } else if (child.Name() == planElement) {
            debugged = plan;
            plan.Reset();
            restored = {QUuid(child.Attribute("RestoredUuid")),
                        quint16(child.Attribute("RestoredEcoId").toUInt())};
            ReadSections(plan, child, projectFolder);
        }
    }
    if (debugged)
        TakeUpDebugged(*debugged);
    else if (!marksRecords && !plan.coreInsertion.Id().IsNull())
        TellPlanAndCoreApart();

    CfgDBCaptureUnits &known = *Debugged().coreInsertion.CaptureUnits();
    ShareIdentities(known, *plan.coreInsertion.CaptureUnits(), netsKnown);
    for (int i = 0; i < archives.NrOfArchives(); ++i)
        ShareIdentities(known, *archives.Archive(i)->Sections().coreInsertion.CaptureUnits(), netsKnown);
    if (Core())
        next = DebuggedCore(); // until the FPGA reports its own
    else
        GoOnWithCoreInFpga();
    FollowCoreToDebug();
}

/// The file has it in the core's record, too. Where that is missing, there is a new one.
void PlanAndCores::TakeUpDebugged(const ProjectSections &state)
{
    MainAppCfgArchive *record = RecordWithNetsOf(state);
    if (record)
        record->SetSections(state);
    else
        record = &archives.AddArchive(state, Kind::Record);
    archives.SetDebuggedRecord(record);
    plan.designDebugging.Reset();
}

/// Older files have one state for both. The archive tells how the core was built, and may lag behind in its
/// use.
void PlanAndCores::TellPlanAndCoreApart()
{
    MainAppCfgArchive &record = RecordToEdit(plan.coreInsertion.Id());
    TakeUseOf(plan, record.Sections(), netsKnown);
    archives.SetDebuggedRecord(&record);
    plan = PlanOf(plan, netsKnown);
}
