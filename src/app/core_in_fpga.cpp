#include "app/core_in_fpga.h"

#include "config/use_of_former_core.h"

void CoreInFpga::IsReported(const Report &core)
{
    if (IdOf(core) != told)
        told = {};
    report = core;
    const std::optional<CoreId> refused = std::exchange(chosen, {});
    if (!IsValid()) // it would only be refused once more
        chosen = refused;
}

void CoreInFpga::ProjectIsChosen()
{
    chosen = CoreOfProject();
    told = {};
}

/// None for a restored plan with other nets: it still has the id of the core with which it began.
CoreId CoreInFpga::CoreOfProject() const
{
    const PlanAndCores &states = project.States();
    const CfgDBCoreInsertion &debugged = states.Debugged().coreInsertion;
    const MainAppCfgArchive *const record = states.Core() ? nullptr : states.Archives().Record(debugged.Id());
    const bool isThatCore =
        !record || HaveSameNets(*debugged.CaptureUnits(), *record->CoreInsertion()->CaptureUnits(),
                                project.FlowType() == MainAppCfgDB::Netlist);
    return isThatCore ? debugged.Id() : CoreId();
}

QString CoreInFpga::Mismatch() const
{
    if (!report)
        return {};
    // What the probe says of the project may be from before the last ECO, or from before an archive was
    // restored.
    const CoreId mine = CoreOfProject();
    const bool sameIp =
        report->comparedWith == mine.uuid ? report->matching : QUuid::fromString(report->uuid) == mine.uuid;
    if (!sameIp)
        return tr("The detected IP doesn't match the IP defined in the project file.\n\n"
                  "Detected IP UUID :\n   %1\nProject file IP UUID :\n   %2\n")
            .arg(report->uuid, mine.uuid.toString(QUuid::WithoutBraces));
    if (mine.ecoId != 0 && !report->ecoCompatible)
        return tr("The project file expects an ECO modification, but the IP is not ECO compatible.\n"
                  "Please re-run the Zembrel IP generation with the latest Core Kalvion to enable the "
                  "ECO flow.");
    if (mine.ecoId != 0 && report->ecoId != mine.ecoId)
        return tr("The detected ECO Id doesn't match the ECO Id defined in the project file.\n\n"
                  "Detected IP ECO Id :\n   %1\nProject file ECO Id :\n   %2\n")
            .arg(report->ecoId)
            .arg(mine.ecoId);
    return {};
}

QString CoreInFpga::UnknownEco() const
{
    if (!IsValid() || !report->ecoCompatible || report->ecoId == CoreOfProject().ecoId)
        return {};
    return tr("The debug core in the FPGA has had an ECO that this project doesn't know. Some waves may have "
              "the names of other nets.");
}

bool CoreInFpga::WantsProject() const
{
    const CoreId mine = CoreOfProject();
    return mine != sent && mine != chosen;
}
