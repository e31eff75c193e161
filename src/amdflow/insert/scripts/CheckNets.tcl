set <kind>_names {<names>}

set noDriverCntr 0
set noDriverErrMsg "ERROR: Following <kind>s have no driver:\n"
set noNetCntr 0
set noNetErrMsg "ERROR: Couldn't find following <kind>s:\n"
foreach <kind>_name $<kind>_names {
    set <kind> [get_nets -quiet <filter>[list $<kind>_name]]
    if {[llength $<kind>] != 1 || [get_property NAME $<kind>] ne $<kind>_name} {
        append noNetErrMsg "$<kind>_name\n"
        if {[incr noNetCntr] == 20} {
            append noNetErrMsg "...\n"
            break
        }
    } elseif {[get_property DRIVER_COUNT $<kind>] == 0} {
        append noDriverErrMsg "$<kind>_name\n"
        if {[incr noDriverCntr] == 20} {
            append noDriverErrMsg "...\n"
            break
        }
    }
}
set msg ""
if {$noNetCntr != 0} { append msg $noNetErrMsg }
if {$noDriverCntr != 0} { append msg $noDriverErrMsg }
if {$msg ne ""} {
    puts $msg
    return [string map {"\n" " - "} $msg]
}
