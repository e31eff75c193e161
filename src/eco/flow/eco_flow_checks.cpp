#include "eco/flow/eco_flow_checks.h"

#include "eco/flow/eco_core.h"
#include "eco/state/eco_error.h"
#include "eco/state/net_names.h"
#include "foundation/results/message_code.h"
#include "vendortool/links/tcl_text.h"

#include <algorithm>
#include <QObject>

static constexpr char listSegments[] = R"(apply {{core pinNames} {
    current_instance -quiet
    set segments {}
    foreach pinName $pinNames {
        set pin [get_pins -quiet [list $core/$pinName]]
        if {[llength $pin] != 1} {
            return "ERROR: The debug core in the design has no pin $core/$pinName. Restore the archive of this\
                core, or insert the core again."
        }
        set net [get_nets -quiet -of_objects $pin]
        set driver [get_pins -quiet -leaf -of_objects $net -filter DIRECTION==OUT]
        lappend segments [concat [get_nets -quiet -of_objects $driver] [get_nets -quiet -segments -of_objects $pin]]
    }
    return $segments
}} <ipInstanceName> { <pinNames> })";

/// Empty for ground. The first segment is that of the driver, which the next insertion finds as well: others
/// may have come into being with an ECO.
static QString NetOfPin(const EcoCore &core, QStringList segments, const QString &expected)
{
    if (std::ranges::any_of(segments, IsGroundNet))
        return {};
    segments.removeIf([&](const QString &segment) { return core.Holds(segment); });
    if (segments.contains(expected))
        return expected;
    const auto known = std::ranges::find_if(segments, [&](auto &segment) { return core.IsProbed(segment); });
    return known == segments.end() ? segments.value(0) : *known;
}

ZemRes NetlistGetProbedNets(EcoCore &core, const EcoItems &expected, int cu, int dg, QStringList &nets)
{
    const EcoItemDataGroup &group = *expected.GetDataGroup(cu, dg);
    const QStringList expectedNets = group.GetNetNames();
    const int triggerWidth = group.NrOfTriggerNets();
    QStringList pins;
    for (int bit = 0; bit < expectedNets.size(); ++bit)
        pins += MakePinLabel(cu, dg, bit, triggerWidth);

    const ToolReply reply = core.Source(listSegments, {{"pinNames", TclListItems(pins)}});
    const QString place =
        QObject::tr("capture unit %1 (%2), data group %3 (%4)")
            .arg(QString::number(cu), expected.captureUnits[cu].name, QString::number(dg), group.name);
    if (!reply.ok)
        return EcoError(MessageCode::ProbeSourcesNotRead, Shown::InBox,
                        QObject::tr("Failed to get probe sources for %1.").arg(place), reply.text);
    const QStringList segments = SplitTclList(reply.text);
    if (segments.isEmpty() || segments.size() != pins.size())
        return EcoError(MessageCode::ProbeSourcesNotFound, Shown::InBox,
                        QObject::tr("No probe sources found for %1.").arg(place));

    nets.clear();
    for (int bit = 0; bit < pins.size(); ++bit) {
        const QString net = NetOfPin(core, SplitTclList(segments[bit]), expectedNets[bit]);
        nets += net.isEmpty() ? MakeGroundLabel(cu, dg, bit, 1, triggerWidth) : net;
    }
    return {};
}

QSet<QString> NetsAmong(VivadoIntf &link, const QStringList &names)
{
    const ToolReply reply =
        SourceInTool(link, "current_instance -quiet\nreturn [get_nets -quiet { <names> }]",
                     {{"names", TclListItems(names)}});
    const QStringList nets = reply.ok ? SplitTclList(reply.text) : QStringList();
    return {nets.begin(), nets.end()};
}

// What has no loads or ports besides debug cores, has come with them.
static constexpr char listOwnNames[] = R"(apply {{names} {
    current_instance -quiet
    set ownNames {}
    foreach name $names {
        set net [get_nets -quiet [list $name]]
        if {[llength $net] == 1 && [llength [get_ports -quiet -of_objects $net]] == 0} {
            set loads [get_pins -quiet -of_objects $net -filter DIRECTION==IN]
            set driver [get_pins -quiet -leaf -of_objects $net -filter DIRECTION==OUT]
            if {[lsearch -not -regexp $loads {/cu\d+_[^/]*$}] < 0 && [llength $driver] == 1} {
                set name [get_nets -of_objects $driver]
            }
        }
        lappend ownNames $name
    }
    return $ownNames
}} { <names> })";

ZemRes OwnNamesOfNets(VivadoIntf &link, const QStringList &nets, QHash<QString, QString> &names)
{
    const ToolReply reply = SourceInTool(link, listOwnNames, {{"names", TclListItems(nets)}});
    const QStringList own = SplitTclList(reply.text);
    if (!reply.ok || own.size() != nets.size())
        return CatalogueError(MessageCode::NetsNotRead, reply.text);
    for (qsizetype i = 0; i < nets.size(); ++i)
        names[nets[i]] = own[i];
    return {};
}
