#pragma once

#include "config/main_app_cfg_archives.h"

/// The two things that an engineer works on in a project, and who edits which.
///
/// - The plan is the next debug core: capture units and nets. Only the insertion pages edit it, and a
///   run what it sets itself.
/// - Each core that was inserted has a record among the archives: its capture units and probes as they were
///   built, and its use, which is names, conditions, capture settings, memory and waves. Only debugging edits
///   that, right in the record.
///
/// Until the next core is inserted, implemented and loaded, the FPGA has a former one. So debugging works
/// with the core that the FPGA has reported last, without a report with the one inserted last, and with the
/// plan as long as there is none. The engineer can't remove the record with which debugging works.
///
/// A core from the cache has one UUID, whatever nets it is inserted with, and gets another record when these
/// aren't those of its last one. The FPGA can't tell them apart: the one inserted or restored last counts.
///
/// A core's use begins when debugging first comes to it, with that of the core that was debugged until then.
/// Before that, its record has none. But what was planned from a restored core begins like that one as soon
/// as it is inserted, since debugging then goes back to the core in the FPGA.
///
/// Once another core is debugged, the engineer may remove a record. That forgets the core's use, and waves
/// that come later aren't shown. Snapshots stay as they are: when somebody works with the core again, a new
/// record goes on from the last one.
class PlanAndCores
{
public:
    /// In the netlist flow the probes are nets of the design, else they are the core's own pins.
    void SetNetsKnown(bool value) { netsKnown = value; }
    void Reset();

    ProjectSections &Plan() { return plan; }
    const ProjectSections &Plan() const { return plan; }
    /// What debugging works with. Becomes another state by FollowCoreToDebug() and Restore() only.
    ProjectSections &Debugged()
    {
        return archives.DebuggedRecord() ? archives.DebuggedRecord()->Sections() : plan;
    }
    const ProjectSections &Debugged() const { return Core() ? *Core() : plan; }
    /// Null while that is the plan.
    const ProjectSections *Core() const
    {
        return archives.DebuggedRecord() ? &archives.DebuggedRecord()->Sections() : nullptr;
    }
    CoreId DebuggedCore() const { return Core() ? Core()->coreInsertion.Id() : CoreId(); }
    MainAppCfgArchives &Archives() { return archives; }
    const MainAppCfgArchives &Archives() const { return archives; }

    // Which core debugging works with.
    /// The FPGA has this core, which may be one of another project.
    void IsReported(const CoreId &inFpga);
    /// Whether it should be another one than it still is.
    bool HasCoreToFollow() const;
    void FollowCoreToDebug();

    // What the insertion pages do to cores.
    /// The plan has other capture units, or others of their settings. No core is built from a sampling
    /// frequency: it counts at once, as long as these are still the debugged core's units.
    void PlanIsEdited();
    /// This core is about to go into the design.
    void AnnounceCore(const ProjectSections &built);
    /// It didn't get there. Its archive goes, or becomes an idea when it has got a name. False without one.
    bool WithdrawCore(const CoreId &announced);
    /// The design has this core now. False when it came from the cache, and had other nets before: until the
    /// next bitstream is loaded, the FPGA may have it with those.
    bool IsInserted(const ProjectSections &built);
    /// An engineering change makes another core of this one. Returns whether the plan follows it: one with
    /// other capture units keeps its own nets. The function changes up to three states, each in the same way.
    bool HadEco(const CoreId &former, const std::function<void(ProjectSections &)> &change);
    /// How this core was built and is used, as far as that is known. The debugged state when nothing tells.
    const ProjectSections &StateOf(const CoreId &wanted) const;
    /// The record of this core, which begins with StateOf() where there is none.
    MainAppCfgArchive &RecordToEdit(const CoreId &core);

    // Archives.
    /// Of an inserted core it is the record.
    void AddArchive(const ProjectSections &state, bool inserted);
    /// A snapshot stays as it is.
    void AddSnapshot(const ProjectSections &state, const QString &name = {});
    /// With the use of its own core, if the plan is one, else with that of the debugged core, as far as it
    /// fits.
    void AddSnapshotOfPlan(const QString &name = {});
    /// Goes on with an archive: it becomes the plan. If its core was inserted, that gets the archived use,
    /// too, and is debugged until the FPGA reports one. What gives way stays as "Replaced".
    void Restore(const MainAppCfgArchive &archive);

    /// The debugged state comes first, as the probe needs it.
    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder);
    /// Takes the children of the project's element. Without archives there is but that state.
    void DocToCfg(const XmlElement &element, const QString &projectFolder, bool skipArchives);

private:
    void GoOnWithCoreInFpga();
    MainAppCfgArchive *RecordWithNetsOf(const ProjectSections &state);
    void RestoreCore(const ProjectSections &state);
    void TakeUpDebugged(const ProjectSections &state);
    void TellPlanAndCoreApart();

    bool netsKnown = true;
    ProjectSections plan;
    MainAppCfgArchives archives;
    CoreId next;     // with which debugging goes on
    CoreId restored; // that of the plan, or the last one built from it; null once debugging has come to it
};
