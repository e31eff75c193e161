#include "vendortool/cores/design_fit.h"

#include "config/insertion/core_cell_name.h"
#include "config/link/cfg_db_link_settings.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/cores/open_design.h"
#include "vendortool/steps/transceiver_pins.h"

#include <algorithm>

namespace
{

/// What each of the package pins is for. Numbers of banks don't count: they differ from device to device.
QStringList RolesOf(const QStringList &packagePins, const QString &partName)
{
    const FpgaFamily *family = FpgaDb::GetInstance()->FindFamilyByPartName(partName);
    const Fpga *part = family ? family->FindFpgaByPartName(partName) : nullptr;
    if (!part || part->Pins().empty())
        return {};
    CfgDBFpgaType generation;
    generation.SetFamily(family->Name());
    QStringList roles{generation.DeviceFolder() + (generation.IsUltraScalePlus() ? "+" : "")};
    for (const QString &packagePin : packagePins) {
        const FpgaPin *pin = part->FpgaPinFromPinLocation(packagePin);
        const auto *mgt = dynamic_cast<const FpgaPinMgt *>(pin);
        roles += mgt ? QString("%1 %2 %3 %4")
                           .arg(Fpga::MgtTypeFromPinName(mgt->Name()))
                           .arg(mgt->MgtPinType())
                           .arg(mgt->MgtPinIndex())
                           .arg(mgt->Polarity())
                 : pin ? "I/O"
                       : "none";
    }
    return roles;
}

bool PartsDiffer(const QStringList &packagePins, const QString &first, const QString &second)
{
    if (first.compare(second, Qt::CaseInsensitive) == 0)
        return false;
    const QStringList roles = RolesOf(packagePins, first);
    const QStringList others = RolesOf(packagePins, second);
    return !roles.isEmpty() && !others.isEmpty() && roles != others;
}

/// An insertion places the ports of its core last, or takes them away first.
bool IsUnfinished(const DesignCore &core)
{
    return core.transmitPins.isEmpty() && !core.cell.contains('/') &&
           WithoutCoreIndex(core.cell) != core.cell;
}

} // namespace

QString WhyCoreDoesntFit(const CfgDBLinkSettings &link, const OpenDesign &design)
{
    const QString part = link.FpgaType()->GivenPart();
    if (PartsDiffer(design.NeededPins(), design.Part(), part))
        return QObject::tr("The open design is for %1, the project for %2.").arg(design.Part(), part);
    if (link.FpgaType()->IsVersal()) // the ports belong to the wrapper, which is in the design already
        return {};

    for (const DesignCore &core : design.Cores()) {
        if (IsUnfinished(core))
            return QObject::tr(
                       "The debug core %1 is left of an insertion that didn't end. Open the design anew.")
                .arg(core.cell);
    }

    QStringList ports;
    const TransceiverPins pins(link);
    for (const QString &pin : design.NeededPins()) {
        const bool canBeShared = pin == pins.RefClock() || pin == pins.RefClock(TransceiverPins::Negative);
        if (const QString port = design.PortOn(pin); !port.isEmpty() && !canBeShared)
            ports += QString("%1 (%2)").arg(port, pin);
    }
    return ports.isEmpty()
               ? QString()
               : QObject::tr("Ports of the design are on package pins that the debug core needs: %1.")
                     .arg(ports.join(", "));
}
