# The commands that change the netlist.

# The path of a new object, which has to lie in a cell that can hold it.
proc NewPath {name} {
    variable instance
    set path [Child $instance $name]
    set parent [Parent $path]
    if {[Leaf $path] eq {}} {
        Fail "'$name' is no name."
    }
    if {$parent ne {} && (![Exists cell $parent] || [IsSet cell $parent IS_PRIMITIVE])} {
        Fail "There is no hierarchical cell '$parent'."
    }
    return $path
}

# The names that the calling command creates: with -from and -to, the bits of buses.
proc NewNames {words} {
    upvar 1 opt opt
    set names [concat {*}[lmap word $words {Words $word}]]
    if {[llength $names] == 0} {
        Fail "A name is expected."
    }
    if {![info exists opt(from)]} {
        return $names
    }
    lassign [lsort -integer [list $opt(from) [Required to]]] low high
    set bits {}
    foreach name $names {
        for {set i $low} {$i <= $high} {incr i} {
            lappend bits "$name\[$i\]"
        }
    }
    return $bits
}

proc Direction {text} {
    if {[string toupper $text] ni {IN OUT INOUT}} {
        Fail "'$text' is no direction."
    }
    list DIRECTION [string toupper $text]
}

design_command create_cell {-reference= -black_box} {args} {
    set add [expr {$opt(black_box) ? "AddModule" : "AddPrimitive"}]
    Result cell [lmap name [NewNames $args] {$add [NewPath $name] [Required reference]}]
}

design_command create_net {-from= -to=} {args} {
    foreach name [NewNames $args] {
        Add net [NewPath $name]
    }
}

design_command create_pin {-direction= -from= -to=} {args} {
    foreach name [NewNames $args] {
        if {[Parent [NewPath $name]] eq {}} {
            Fail "The pin '$name' belongs to no cell."
        }
        Add pin [NewPath $name] [Direction [Required direction]]
    }
}

design_command create_port {-direction= -from= -to= -diff_pair} {args} {
    if {[llength $args] != 1 + $opt(diff_pair)} {
        Fail "'create_port' takes one name, or two with -diff_pair."
    }
    Result port [lmap name [NewNames $args] {Add port $name [Direction [Required direction]]}]
}

proc NeedTouchable {kind name} {
    if {[IsSet $kind $name DONT_TOUCH]} {
        Fail "The $kind '$name' can't be changed: it has the property DONT_TOUCH."
    }
}

design_command remove_cell {} {cells} {
    foreach cell [Names cell $cells] {
        NeedTouchable cell $cell
        foreach pin [Members pin $cell] {
            foreach net [NetsAt outer $pin] {
                NeedTouchable net $net
            }
        }
        RemoveCell $cell
    }
}

design_command remove_net {} {nets} {
    foreach net [Names net $nets] {
        NeedTouchable net $net
        RemoveNet $net
    }
}

# A clock that starts at the port goes with it.
design_command remove_port {} {ports} {
    foreach port [Names port $ports] {
        if {[NetAt port $port] ne {} || [Stored port $port PACKAGE_PIN] ne {}} {
            Fail "The port '$port' has a net or a place."
        }
        foreach clock [Members clock] {
            if {[ClockSource $clock] eq [list port $port]} {
                Remove clock $clock
            }
        }
        Remove port $port
    }
}

design_command disconnect_net {-net= -objects= -prune} {} {
    foreach {kind name} [Objects {pin port} [Required objects]] {
        set side [expr {$kind eq "port" ? "port" : "outer"}]
        set net [NetAt $side $name]
        if {$net eq {} || ([info exists opt(net)] && [One net $opt(net)] ne $net)} {
            Fail "The $kind '$name' isn't connected to that net."
        }
        NeedTouchable net $net
        Detach $side $name
    }
}

# A net inside a cell passes for the pin of its name, since objects are only names here.
design_command connect_net {-hierarchical -net= -objects= -basename=} {} {
    set net [One net [Required net]]
    foreach {kind name} [Objects {pin port} [Required objects]] {
        Connect $net $kind $name $opt(hierarchical)
    }
}

proc Connect {net kind name mayCross} {
    if {$kind eq "port"} {
        lassign {port {}} side level
    } elseif {[IsInside [Parent $net] [Parent $name]]} {
        lassign [list inner [Parent $name]] side level
    } else {
        lassign [list outer [Parent [Parent $name]]] side level
    }
    if {[NetAt $side $name] ne {}} {
        Fail "The $kind '$name' is connected to '[NetAt $side $name]' already."
    }
    if {$level ne [Parent $net] && !$mayCross} {
        Fail "The net '$net' and the $kind '$name' are on different levels. Use -hierarchical."
    }
    NeedTouchable net $net
    set isDriver [BringsDriver $side $name]
    if {$isDriver && [Drivers $net] ne {}} {
        Fail "The $kind '$name' would be a second driver of '$net'."
    }
    set segment [SegmentOn $level $net $isDriver]
    NeedTouchable net $segment
    Attach $side $name $segment
}

proc BringsDriver {side name} {
    if {$side eq "port"} {
        return [expr {[Stored port $name DIRECTION] eq "IN"}]
    }
    if {$side eq "outer" && [IsLeafPin $name]} {
        return [expr {[Stored pin $name DIRECTION] eq "OUT"}]
    }
    set beyond [NetAt [expr {$side eq "outer" ? "inner" : "outer"}] $name]
    expr {$beyond ne {} && [Drivers $beyond] ne {}}
}

# Leads a net up and down to a level, where its driver may be, through the pins that it has and through new ones.
proc SegmentOn {level net hasDriver} {
    while {![IsInside $level [Parent $net]]} {
        set net [Cross [Parent $net] $net inner outer $hasDriver]
    }
    while {[Parent $net] ne $level} {
        set depth [llength [split $net /]]
        set net [Cross [join [lrange [split $level /] 0 $depth-1] /] $net outer inner $hasDriver]
    }
    return $net
}

proc Cross {cell net side otherSide hasDriver} {
    foreach pin [Ends $side $net] {
        if {[Parent $pin] eq $cell && [NetAt $otherSide $pin] ne {}} {
            return [NetAt $otherSide $pin]
        }
    }
    NeedTouchable net $net
    set goesIn [expr {$side eq "outer"}]
    set pin [Add pin [FreeName pin $cell [Leaf $net]] [list DIRECTION [expr {$goesIn != $hasDriver ? "IN" : "OUT"}]]]
    set segment [Add net [FreeName net [expr {$goesIn ? $cell : [Parent $cell]}] [Leaf $net]]]
    Attach $side $pin $net
    Attach $otherSide $pin $segment
    return $segment
}

# A number goes before the index, so that the bits of a bus stay together.
proc FreeName {kind cell leaf} {
    regexp {^(.*?)(\[\d+\])?$} $leaf -> base index
    set path [Child $cell $leaf]
    for {set number 1} {[Exists $kind $path]} {incr number} {
        set path [Child $cell ${base}_$number$index]
    }
    return $path
}
