current_instance
if {![info exists zmi_run] || ![string equal $zmi_run <runFolder>] || [llength $zmi_created] == 0} { return 0 }

# The nets that have led the connections through the levels between
set zmi_core [lindex $zmi_created 1]
set zmi_pins [get_pins -quiet -of_objects [get_cells -quiet [list $zmi_core]]]
foreach net [get_nets -quiet -segments -of_objects $zmi_pins] {
    if {![dict exists $zmi_old_nets $net]} { lappend zmi_created net $net }
}

set zmi_kept {}
foreach wanted {port cell net} {
    foreach {kind name} $zmi_created {
        if {$kind ne $wanted} continue
        foreach found [get_${kind}s -quiet [list $name]] {
            if {$found ne $name} continue
            if {$kind eq "port"} { # or the tool may keep it
                catch {set_property PACKAGE_PIN {} [list $found]}
                catch {disconnect_net -objects [list $found]}
            }
            if {[catch {remove_$kind [list $found]} problem]} { lappend zmi_kept $problem }
        }
    }
}
# What had to go for the connections
foreach {property nets} $zmi_marks {
    if {[catch {set_property $property 1 [get_nets $nets]} problem]} { lappend zmi_kept $problem }
}
if {[llength $zmi_kept]} { return "ERROR: [lindex $zmi_kept 0]" }
return 0
