#include "eco/flow/eco_flow_net_reconnect.h"

#include "eco/flow/eco_core.h"
#include "eco/flow/eco_flow_checks.h"
#include "eco/flow/eco_flow_tools.h"
#include "eco/state/eco_error.h"
#include "eco/state/net_names.h"
#include "foundation/results/message_code.h"
#include "vendortool/links/tcl_text.h"

#include <QObject>

// How ReconnectProbes.tcl begins its reply when it stops before it has changed anything.
static constexpr char refused[] = "ERROR: The design doesn't have";

ZemRes EcoFlowNetReconnect::Run(const EcoItems &items, int cu, int dg)
{
    QStringList present;
    if (ZemRes asked = NetlistGetProbedNets(core, items, cu, dg, present); asked.HasError())
        return asked;

    const EcoItemDataGroup &group = *items.GetDataGroup(cu, dg);
    const QStringList wanted = group.GetNetNames();
    const int triggerWidth = group.NrOfTriggerNets();
    QStringList oldNets, pinNames, newNets;
    for (int bit = 0; bit < wanted.size(); ++bit) {
        if (SameNet(present[bit], wanted[bit]))
            continue;
        oldNets += present[bit];
        pinNames += MakePinLabel(cu, dg, bit, triggerWidth);
        newNets += wanted[bit];
    }
    if (pinNames.isEmpty())
        return {};
    // The old nets too: one that is marked can't be taken off its pin.
    if (ZemRes freed = RemoveDontTouch(core.Link(), newNets + oldNets); freed.HasError())
        return freed;
    return Reconnect(cu, dg, oldNets, pinNames, newNets);
}

ZemRes EcoFlowNetReconnect::Reconnect(int cu, int dg, const QStringList &oldNets, const QStringList &pinNames,
                                      const QStringList &newNets)
{
    const auto failure = [&](const QString &reason) {
        return EcoError(MessageCode::NetsNotReconnected, Shown::InBox,
                        QObject::tr("Failed to reconnect nets '%1'.").arg(SomeOf(oldNets)), reason);
    };
    if (oldNets.size() != pinNames.size() || newNets.size() != pinNames.size())
        return failure(QObject::tr("There aren't as many nets as pins."));

    const ToolReply reply =
        core.Source(EcoScript("ReconnectProbes.tcl"), {{"cuIndex", QString::number(cu)},
                                                       {"dgIndex", QString::number(dg)},
                                                       {"oldNets", TclListItems(oldNets)},
                                                       {"pinNames", TclListItems(pinNames)},
                                                       {"newNets", TclListItems(newNets)}});
    if (!reply.text.startsWith(refused)) {
        touchedPins += int(pinNames.size());
        // A script that broke off may have unplaced cells too.
        placeNeeded |= !reply.ok || ResultValue(reply.text, "conflictCntr").toInt() != 0;
    }
    return reply.ok ? ZemRes() : failure(reply.text);
}
