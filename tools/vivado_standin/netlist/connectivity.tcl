# Cells, pins, ports and nets, and what hangs on what.
#
# A net lives on one level. The pin of a cell that holds others has a net outside and one inside; the nets that are
# joined through such pins are the segments of one signal.

kind net {MARK_DEBUG DONT_TOUCH KEEP}
kind cell {DONT_TOUCH KEEP KEEP_HIERARCHY ASYNC_REG INIT LOC BEL REFCLK_HROW_CK_SEL}
kind pin
kind port {PACKAGE_PIN IOSTANDARD PULLUP PULLTYPE DIFF_TERM}

# An end is where a net is attached: the `outer` or `inner` side of a pin, or a `port`.
tables netAt ;# "side name" -> net
tables ends  ;# "side net" -> the pins or ports, as the keys of a dictionary

# reference -> group, inputs, outputs, bidirectional pins
variable primitives {
    FDRE          {FLOP_LATCH {C CE D R} Q}
    LUT1          {LUT I0 O}
    LUT2          {LUT {I0 I1} O}
    LUT3          {LUT {I0 I1 I2} O}
    LUT4          {LUT {I0 I1 I2 I3} O}
    GND           {OTHERS {} G}
    VCC           {OTHERS {} P}
    BUFG          {CLK I O}
    BUFGCE        {CLK {I CE} O}
    BUFG_GT       {CLK {I CE CLR} O}
    IBUF          {IO I O}
    OBUF          {IO I O}
    IOBUF         {IO {I T} O IO}
    IBUFDS        {IO {I IB} O}
    IBUFDS_GTE2   {IO {I IB CEB} {O ODIV2}}
    IBUFDS_GTE3   {IO {I IB CEB} {O ODIV2}}
    IBUFDS_GTE4   {IO {I IB CEB} {O ODIV2}}
    IBUFDS_GTE5   {IO {I IB CEB} {O ODIV2}}
}

proc AddPrimitive {name reference} {
    variable primitives
    if {![dict exists $primitives $reference]} {
        Fail "There is no library cell '$reference'. Use -black_box for a module."
    }
    lassign [dict get $primitives $reference] group IN OUT INOUT
    Add cell $name [list REF_NAME $reference IS_PRIMITIVE 1 PRIMITIVE_GROUP $group]
    foreach direction {IN OUT INOUT} {
        foreach pin [set $direction] {
            Add pin $name/$pin [list DIRECTION $direction]
        }
    }
    return $name
}

proc AddModule {name reference} {
    Add cell $name [list REF_NAME $reference IS_PRIMITIVE 0]
}

proc NetAt {side name} {
    if {[info exists "db::netAt($side $name)"]} {
        return [set "db::netAt($side $name)"]
    }
    return
}

# The same as a list of one net or none.
proc NetsAt {side name} {
    set net [NetAt $side $name]
    if {$net ne {}} {
        list $net
    }
}

proc Ends {side net} {
    if {[info exists "db::ends($side $net)"]} {
        return [dict keys [set "db::ends($side $net)"]]
    }
    return
}

proc Attach {side name net} {
    set "db::netAt($side $name)" $net
    dict set "db::ends($side $net)" $name {}
    ForgetNetTypes
}

proc Detach {side name} {
    foreach net [NetsAt $side $name] {
        unset "db::netAt($side $name)"
        dict unset "db::ends($side $net)" $name
    }
    ForgetNetTypes
}

proc Segments {net} {
    set segments [list $net]
    set seen($net) {}
    for {set i 0} {$i < [llength $segments]} {incr i} {
        foreach {side otherSide} {inner outer outer inner} {
            foreach pin [Ends $side [lindex $segments $i]] {
                set next [NetAt $otherSide $pin]
                if {$next ne {} && ![info exists seen($next)]} {
                    set seen($next) {}
                    lappend segments $next
                }
            }
        }
    }
    return $segments
}

proc TopSegment {net} {
    lindex [lsort -integer -index 0 [lmap segment [Segments $net] {list [llength [split $segment /]] $segment}]] 0 1
}

# The pins of primitives and black boxes on all segments of a net.
proc LeafPins {net} {
    set pins {}
    foreach segment [Segments $net] {
        foreach pin [Ends outer $segment] {
            if {[IsLeafPin $pin]} {
                lappend pins $pin
            }
        }
    }
    return $pins
}

proc IsEmpty {cell} {
    foreach holder [list "cell $cell" "net $cell"] {
        if {[info exists db::members($holder)] && [dict size $db::members($holder)]} {
            return 0
        }
    }
    return 1
}

proc IsLeafPin {pin} {
    IsEmpty [Parent $pin]
}

proc Ports {net} {
    concat {*}[lmap segment [Segments $net] {Ends port $segment}]
}

# As a list of kind, name, kind, name... Bidirectional pins may share a net with anything and don't count.
proc Drivers {net} {
    set drivers {}
    foreach pin [LeafPins $net] {
        if {[Stored pin $pin DIRECTION] eq "OUT"} {
            lappend drivers pin $pin
        }
    }
    foreach port [Ports $net] {
        if {[Stored port $port DIRECTION] eq "IN"} {
            lappend drivers port $port
        }
    }
    return $drivers
}

proc RemoveNet {net} {
    foreach side {outer inner port} {
        foreach name [Ends $side $net] {
            Detach $side $name
        }
    }
    Remove net $net
}

proc RemoveCell {cell} {
    foreach child [Members cell $cell] {
        RemoveCell $child
    }
    foreach net [Members net $cell] {
        RemoveNet $net
    }
    foreach pin [Members pin $cell] {
        Detach outer $pin
        Remove pin $pin
    }
    Remove cell $cell
}
