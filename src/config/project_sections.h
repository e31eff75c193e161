#pragma once

#include "config/debugging/cfg_db_design_debugging.h"
#include "config/insertion/cfg_db_core_insertion.h"
#include "config/insertion/cfg_db_system.h"

/// The state of a project: what is edited, saved, archived and restored as one.
///
/// Every copy has probes of its own, and its sections refer to those.
class ProjectSections
{
public:
    ProjectSections() = default;
    ProjectSections(const ProjectSections &other) { *this = other; }
    ProjectSections &operator=(const ProjectSections &other);
    /// Memory and captures count here, which the sections themselves leave out: these are no edits.
    bool operator==(const ProjectSections &other) const;

    /// The options of the ECO flow and the system section stay.
    void Reset();
    /// Drops the probes that no data group uses, and the conditions on them.
    void DropUnusedProbes();
    enum class Names { Given, TakenOver };
    /// Where a probe has got a name since then that another one of its data group has, the other one gets a
    /// number behind it. Names that a former core had already stay as they are.
    void TellProbesApart(const CfgDBProbesDictionary &before, Names names, bool netsKnown);

    // Files inside the project's folder are named relative to it.
    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    /// Takes one child element of those that CfgToDoc() has written, and skips others.
    void DocToCfg(const XmlElement &child, const QString &projectFolder);

    CfgDBProbesDictionary probes;
    CfgDBCoreInsertion coreInsertion;
    CfgDBDesignDebugging designDebugging;
    CfgDBSystem system;

private:
    void Relink();
};
