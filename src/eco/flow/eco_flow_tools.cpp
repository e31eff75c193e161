#include "eco/flow/eco_flow_tools.h"

#include "eco/flow/tool_calls.h"
#include "eco/state/eco_error.h"
#include "foundation/results/message_code.h"
#include "vendortool/links/tcl_text.h"

#include <QObject>

static constexpr char removeProperties[] = R"(apply {{nets} {
    current_instance -quiet
    foreach property {MARK_DEBUG DONT_TOUCH} {
        puts "$property attribute removal"
        set isSet "$property == 1 && IS_INTERNAL == 0"
        set marked [filter -quiet [get_nets -quiet -segments $nets] $isSet]
        if {[llength $marked] == 0} {
            puts "   No $property found. Done."
            continue
        }
        set_property $property 0 $marked
        set failing [filter -quiet $marked $isSet]
        if {[llength $failing] > 0} {
            puts "!!!! ERROR : ZEMBREL IP connecting probe failed !!!!"
            puts "!!!! ERROR : unable to remove $property on following nets: "
            puts $failing
            return "ERROR: connecting probe failed: unable to remove $property : $failing"
        }
        puts "   $property removal done."
    }
    return 0
}} { <nets> })";

ZemRes RemoveDontTouch(VivadoIntf &link, const QStringList &nets)
{
    if (nets.isEmpty())
        return {};
    const ToolReply reply = SourceInTool(link, removeProperties, {{"nets", TclListItems(nets)}});
    if (reply.ok)
        return {};
    return EcoError(MessageCode::DontTouchNotRemoved, Shown::InBox,
                    QObject::tr("Failed to remove don't touch on nets '%1'.").arg(SomeOf(nets)), reply.text);
}
