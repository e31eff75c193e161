# The queries of the open design.

tables selected ;# kind -> names

query design site

design_command get_cells "$queryOptions -hierarchical" args {
    Answer cell [Find cell $args]
}

design_command get_nets "$queryOptions -hierarchical -segments -top_net_of_hierarchical_group" args {
    set nets [Find net $args]
    if {$opt(segments)} {
        set nets [AllSegments $nets]
    }
    set nets [Filtered net $nets]
    if {$opt(top_net_of_hierarchical_group)} {
        set nets [Unique [lmap net $nets {TopSegment $net}]]
    }
    Found net $nets
}

proc AllSegments {nets} {
    set all {}
    foreach net $nets {
        if {![dict exists $all $net]} {
            foreach segment [Segments $net] {
                dict set all $segment {}
            }
        }
    }
    dict keys $all
}

design_command get_pins "$queryOptions -hierarchical -leaf" args {
    if {$opt(leaf) && [llength [Words [Option of_objects]]]} {
        return [Answer pin [Unique [concat {*}[lmap net [Names net $opt(of_objects)] {LeafPins $net}]]]]
    }
    Answer pin [Find pin $args]
}

design_command get_ports $queryOptions args {
    variable constrainedCell
    # To the constraints of a module, its pins are ports.
    if {$constrainedCell ne {}} {
        set names [lmap pattern [concat {*}$args] {MatchPath pin $constrainedCell [list $pattern] 0 0}]
        return [Answer pin [concat {*}$names]]
    }
    Answer port [Find port $args]
}

design_command get_package_pins $queryOptions args {
    foreach name [Words [join $args]] {
        if {[IsPackagePin $name]} {
            PackagePin $name
        }
    }
    Answer package_pin [Find package_pin $args]
}

relation pin cell { list [Parent $name] }
relation net cell { lmap pin [Ends outer $name] {Parent $pin} }
relation cell pin { Members pin $name }
relation net pin { concat [Ends outer $name] [Ends inner $name] }
relation pin net { NetsAt outer $name }
relation cell net { concat {*}[lmap pin [Members pin $name] {NetsAt outer $pin}] }
relation port net { NetsAt port $name }
relation net port { Ends port $name }
relation package_pin port { PortsOnPackagePin $name }
relation port package_pin { Stored port $name PACKAGE_PIN }
relation package_pin site { Stored package_pin $name SITE }

design_command current_instance {} {args} {
    if {[llength $args] == 0} {
        EnterInstance {}
        return
    }
    set cell [One cell [lindex $args 0]]
    if {[IsSet cell $cell IS_PRIMITIVE]} {
        Fail "The primitive '$cell' can't be the current instance."
    }
    EnterInstance $cell
    Result cell [list $cell]
}

design_command select_objects {} {objects} {
    set found [Objects {cell net pin port} $objects]
    Clear selected
    foreach {kind name} $found {
        lappend db::selected($kind) $name
    }
}

command get_selected_objects {} {} {
    join [lmap {kind names} [array get db::selected] {Result $kind $names}]
}
