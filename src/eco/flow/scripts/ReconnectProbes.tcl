# Puts probe pins of one data group on other nets. The program fills in the names in angle brackets: the lists
# have one entry for each pin, and a new net with "const0_" in its name stands for ground.
apply {{core oldNets pinNames newNets} {
    current_instance -quiet
    puts "# Reconnecting probes of capture unit <cuIndex>, data group <dgIndex>..."

    # Nothing is changed unless all is there. A name with a wildcard in it must not find another object.
    set pins {}
    set missing {}
    foreach pinName $pinNames newNet $newNets {
        set wanted [list get_pins $core/$pinName]
        if {![string match *const0_* $newNet]} { lappend wanted get_nets $newNet }
        foreach {query name} $wanted {
            set found [$query -quiet [list $name]]
            if {[llength $found] != 1 || [get_property NAME $found] ne $name} { lappend missing $name }
        }
        lappend pins $core/$pinName
    }
    if {[llength $missing] > 0} {
        return "ERROR: The design doesn't have exactly one of each of these: [join [lrange $missing 0 31]]"
    }

    # LUTs in one slot share inputs that have the same driver. With other nets they may no longer fit there.
    set conflictCntr 0
    set nets [get_nets -quiet -of_objects [get_pins $pins]]
    set loads {}
    if {[llength $nets] > 0} { set loads [get_pins -quiet -leaf -of_objects $nets -filter DIRECTION==IN] }
    foreach load $loads {
        set bel [get_bels -quiet -of_objects [get_cells -of_objects [list $load]]]
        if {[llength $bel] != 1} continue
        set cells [get_cells -quiet -of_objects [get_bels [regsub {\d*LUT$} $bel *LUT]]]
        set drivers {}
        foreach cell $cells {
            foreach net [get_nets -quiet -of_objects [list $cell]] {
                lappend drivers {*}[get_pins -quiet -leaf -of_objects [list $net] -filter DIRECTION==OUT]
            }
        }
        if {[llength [lsort -unique $drivers]] < [llength $drivers]} {
            puts "   Unplacing $cells"
            unplace_cell $cells
            incr conflictCntr
        }
    }

    if {[llength [get_nets -quiet <const0>]] == 0} {
        if {[llength [get_cells -quiet GND]] == 0} { create_cell -reference GND GND }
        create_net <const0>
        connect_net -net <const0> -objects [get_pins GND/G]
    }

    foreach pin $pins oldNet $oldNets newNet $newNets {
        if {[string match *const0_* $newNet]} { set newNet <const0> }
        puts "   $pin: $oldNet -> $newNet"
        if {[llength [get_nets -quiet -of_objects [get_pins [list $pin]]]] > 0} {
            disconnect_net -prune -objects [get_pins [list $pin]]
        }
        connect_net -hier -net [get_nets [list $newNet]] -objects [get_pins [list $pin]]
    }
    return "success=1,conflictCntr=$conflictCntr,errCode=0,errMsg="
}} <ipInstanceName> { <oldNets> } { <pinNames> } { <newNets> }
