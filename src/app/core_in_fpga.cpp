#include "app/core_in_fpga.h"

#include "vendortool/cores/core_pins.h"

void CoreInFpga::IsReported(const Report &core)
{
    if (IdOf(core) != told)
        told = {};
    report = core;
    const std::optional<CoreId> refused = std::exchange(chosen, {});
    if (!IsValid() && !BetterArchive()) // it would only be refused once more
        chosen = refused;
}

void CoreInFpga::ProjectIsChosen()
{
    chosen = CoreOfProject();
    told = {};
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
    if (!IsValid() || !report->ecoCompatible || report->ecoId == CoreOfProject().ecoId || BetterArchive())
        return {};
    return tr("The debug core in the FPGA has had an ECO that this project doesn't know. Some waves may have "
              "the names of other nets.");
}

const MainAppCfgArchive *CoreInFpga::BetterArchive() const
{
    const CoreId mine = CoreOfProject();
    if (!report || mine == chosen)
        return nullptr;
    // A project from before any ECO agrees to every id, but an archive may have the right names. So it may
    // when the project was edited for the next insertion, which alone gives it another id.
    const CoreId found = IdOf(*report);
    const MainAppCfgArchive *const archive =
        project.Archives()->Archive(project.GetArchiveIndex(found.uuid, found.ecoId));
    const bool sameEco = !report->ecoCompatible || found.ecoId == mine.ecoId;
    const bool fits = !archive || (found == mine ? HasPinsOf(*archive) : IsValid() && sameEco);
    return fits ? nullptr : archive;
}

bool CoreInFpga::HasPinsOf(const MainAppCfgArchive &core) const
{
    const CfgDBCaptureUnits &units = *project.CoreInsertion()->CaptureUnits();
    const CfgDBCaptureUnits &inserted = *core.CoreInsertion()->CaptureUnits();
    if (units == inserted)
        return true;
    const CorePins mine(units, project.FlowType()), built(inserted, project.FlowType());
    return !mine.FirstDifference(built) && !built.FirstDifference(mine); // some may have been removed
}

bool CoreInFpga::WantsProject() const
{
    const CoreId mine = CoreOfProject();
    return mine != sent && mine != chosen && !BetterArchive();
}

CoreInFpga::CoreId CoreInFpga::CoreOfProject() const
{
    const CfgDBCoreInsertion &core = *project.CoreInsertion();
    return {core.Uuid(), core.EcoId()};
}
