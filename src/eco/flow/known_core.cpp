#include "eco/flow/known_core.h"

#include "config/insertion/core_cell_name.h"
#include "config/project_sections.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/cores/open_design.h"
#include "vendortool/hdl/core_ports.h"

#include <algorithm>
#include <QObject>

KnownCore::KnownCore(const ProjectSections &state)
    : id(state.coreInsertion.Id()), instanceName(state.coreInsertion.RunInsertion()->IpInstanceName())
{
    const CfgDBLinkSettings &settings = *state.coreInsertion.LinkSettings();
    bank = settings.UpstreamSettings()->TransceiverBank();
    const FpgaFamily *family = FpgaDb::GetInstance()->FindFamily(settings.FpgaType()->Family());
    if (const Fpga *part = family ? family->FindFpgaByPartName(settings.FpgaType()->GivenPart()) : nullptr) {
        for (const FpgaPinMgt *pin : part->MgtPins(bank))
            bankPins += pin->Location();
    }
    for (const CorePort &port : TriggerAndDataPorts(*state.coreInsertion.CaptureUnits())) {
        for (int bit = 0; bit < port.vectorWidth; ++bit)
            probePins += QString("%1[%2]").arg(port.name).arg(bit);
    }
}

const DesignCore *KnownCore::FindIn(const QList<DesignCore> &design, QString &error) const
{
    const DesignCore *const core = FindByName(design, error);
    if (!core)
        return nullptr;
    if (!core->uuid.isNull() && core->uuid != id.uuid) {
        error = QObject::tr(
                    "The design has another debug core, with IP uuid %1. Press \"Refresh\", or restore the "
                    "archive with this IP uuid. If there is none, insert the core again.")
                    .arg(core->uuid.toString());
        return nullptr;
    }
    const QString pin = UnknownPin(*core);
    if (pin.isEmpty())
        return core;
    error = QObject::tr("The debug core in the design has probe pins that the project doesn't know, such as "
                        "%1. Restore the archive of this core, or insert the core again.")
                .arg(pin);
    return nullptr;
}

/// The project doesn't keep the index that the insertion has given the cell. It puts the core at the top
/// level.
const DesignCore *KnownCore::FindByName(const QList<DesignCore> &design, QString &error) const
{
    QList<const DesignCore *> named, inBank;
    for (const DesignCore &core : design) {
        if (!core.uuid.isNull() && core.uuid == id.uuid)
            return &core;
        if (core.cell.contains('/') || !IsCoreCellName(core.cell, instanceName))
            continue;
        named += &core;
        if (std::ranges::any_of(core.transmitPins, [&](auto &pin) { return bankPins.contains(pin); }))
            inBank += &core;
    }
    if (named.size() == 1 || inBank.size() == 1)
        return named.size() == 1 ? named.first() : inBank.first();
    QStringList cells;
    for (const DesignCore *core : std::as_const(named))
        cells += core->cell;
    error = named.isEmpty()
                ? QObject::tr("The design has no debug core \"%1\" at its top level. Cells found: none.")
                      .arg(instanceName)
                : QObject::tr("Not exactly one debug core \"%1\" transmits in bank %2. Cells found: %3.")
                      .arg(instanceName, bank, cells.join(", "));
    return nullptr;
}

/// A core with more pins was made for another state of the project: what hangs on them can't be shown, and
/// where a unit or probe was removed, the others would get the wrong nets. Pins that implementation has
/// removed are no reason, nor are copies that it has made, whose names go on behind the index.
QString KnownCore::UnknownPin(const DesignCore &core) const
{
    for (const QString &pin : core.probePins) {
        if (pin.endsWith(']') && !probePins.contains(pin))
            return pin;
    }
    return {};
}

std::optional<CoreId> KnownCore::Choose(const QList<KnownCore> &cores, const QList<DesignCore> &design)
{
    std::optional<CoreId> best;
    qsizetype fewestMissing = 0;
    for (const KnownCore &core : cores) {
        QString error;
        const DesignCore *const found = core.FindIn(design, error);
        if (!found)
            continue;
        if (!found->uuid.isNull())
            return core.id;
        const qsizetype missing =
            core.probePins.size() - std::ranges::count_if(found->probePins, [&](const QString &pin) {
                return core.probePins.contains(pin);
            });
        if (!best || missing < fewestMissing) {
            best = core.id;
            fewestMissing = missing;
        }
    }
    return best;
}
