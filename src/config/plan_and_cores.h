#pragma once

#include "config/main_app_cfg_archives.h"

/// The two things that an engineer works on in a project, and who edits which.
///
/// - The plan is the next debug core. Only the insertion pages edit it, and a run what it sets itself.
/// - Each core that was inserted has a record among the archives: its capture units and probes as they were
///   built, and its use, which is names, conditions, capture settings, memory and waves. Only debugging edits
///   it.
///
/// Until the next core is inserted, implemented and loaded, the FPGA has a former one. So debugging works
/// with the core that the FPGA has reported last, without a report with the one inserted last, and with the
/// plan as long as there is none.
///
/// The two meet once: when a core is inserted, its record begins with the use of the one that was debugged
/// last.
class PlanAndCores
{
public:
    void Reset();

    ProjectSections &Plan() { return plan; }
    const ProjectSections &Plan() const { return plan; }
    /// What debugging works with. Becomes another state by FollowCoreToDebug() and Restore() only.
    ProjectSections &Debugged() { return core ? *core : plan; }
    const ProjectSections &Debugged() const { return core ? *core : plan; }
    /// None while that is the plan.
    const std::optional<ProjectSections> &Core() const { return core; }
    /// Null while that is the plan.
    CoreId DebuggedCore() const { return core ? core->coreInsertion.Id() : CoreId(); }
    MainAppCfgArchives &Archives() { return archives; }
    const MainAppCfgArchives &Archives() const { return archives; }

    // Which core debugging works with.
    /// The FPGA has this core, which may be one of another project.
    void IsReported(const CoreId &inFpga);
    /// Whether it should be another one than it still is.
    bool HasCoreToFollow() const { return coreIsOutdated || CoreToDebug() != DebuggedCore(); }
    void FollowCoreToDebug();
    /// For a job that builds the plan, whatever is debugged.
    void LeaveCore() { core.reset(); }

    // What the insertion pages do to cores.
    /// The plan has other capture units, or others of their settings. No core is built from a sampling
    /// frequency: it counts at once, as long as these are still the debugged core's units.
    void PlanIsEdited(bool netsKnown);
    /// The design has this core now. False when it came from the cache, and had other nets before: until the
    /// next bitstream is loaded, the FPGA may have it with those.
    bool IsInserted(const ProjectSections &built, bool netsKnown);
    /// An engineering change makes another core of this one. Returns whether the plan follows it: one with
    /// other capture units keeps its own nets.
    bool HadEco(const CoreId &former, const std::function<void(ProjectSections &)> &change, bool netsKnown);
    /// How this core was built and is used. The debugged state when nothing tells.
    const ProjectSections &StateOf(const CoreId &wanted) const;

    // Archives.
    /// Of an inserted core it is the record.
    void AddArchive(const ProjectSections &state, bool inserted);
    /// A snapshot stays as it is.
    void AddSnapshot(const ProjectSections &state, const QString &name = {});
    /// Before somebody works with the list: the record of the debugged core may lag behind.
    void StoreCore();
    /// Goes on with an archive: it becomes the plan and, if its core was inserted, that core's record. What
    /// gives way stays as "Replaced".
    void Restore(const MainAppCfgArchive &archive);

    /// The debugged state comes first, as the probe needs it.
    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder);
    /// Takes the children of the project's element. Without archives there is but that state.
    void DocToCfg(const XmlElement &element, const QString &projectFolder, bool skipArchives, bool netsKnown);

private:
    CoreId CoreToDebug() const;
    bool PlanIsCore() const;
    void KeepCore();

    ProjectSections plan;
    std::optional<ProjectSections> core; // the debugged one, whose record may lag behind
    bool coreIsOutdated = false;         // it was inserted anew, with other nets
    std::optional<CoreId> restored; // by the engineer, and debugged until there is news; null for the plan
    MainAppCfgArchives archives;
};
