proc zmi_remove_<property> {nets} {
    set marked [get_nets $nets -filter {<PROPERTY> == 1 && IS_INTERNAL == 0} -quiet]
    if {[llength $marked] == 0} {
        puts "   No <PROPERTY> found. Done."
        return
    }
    lappend ::zmi_marks <PROPERTY> $marked
    set_property <PROPERTY> 0 $marked
    set kept [get_nets $marked -filter {<PROPERTY> == 1} -quiet]
    if {[llength $kept] == 0} {
        puts "   <PROPERTY> removal done."
        return
    }
    puts "!!!! ERROR : ZEMBREL IP connecting probe failed !!!!"
    puts "!!!! ERROR : unable to remove <PROPERTY> on following nets: "
    puts $kept
    return "<ERROR> connecting probe failed: unable to remove <PROPERTY> : $kept"
}
