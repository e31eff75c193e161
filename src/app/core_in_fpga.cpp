#include "app/core_in_fpga.h"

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

CoreId CoreInFpga::CoreOfProject() const { return project.Debugged().coreInsertion.Id(); }

/// What the engineer has restored is shown until the next report. A core from before an ECO is another one.
bool CoreInFpga::OtherCoreIsShown() const
{
    return report && IdOf(*report) != CoreOfProject() && project.Archives()->OfCore(IdOf(*report));
}

QString CoreInFpga::Mismatch() const
{
    if (!report)
        return {};
    if (OtherCoreIsShown()) {
        const auto name = [](const CoreId &core) {
            const QString uuid = core.uuid.toString(QUuid::WithoutBraces);
            return core.ecoId == 0 ? uuid : tr("%1 with ECO Id %2").arg(uuid).arg(core.ecoId);
        };
        return tr("Debugging shows another core than the FPGA has.\n\n"
                  "Shown core :\n   %1\nCore in the FPGA :\n   %2\n\n"
                  "To capture, restore the archive of the core in the FPGA, or load the bitstream of the "
                  "shown one.")
            .arg(name(CoreOfProject()), name(IdOf(*report)));
    }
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
