# The properties that follow from the netlist, and the pins of the package.

# net -> its TYPE where that isn't SIGNAL. The table is up to date while it has an entry for the empty name.
tables netTypes

proc ForgetNetTypes {} {
    unset -nocomplain db::netTypes()
}

proc FindNetTypes {} {
    Clear netTypes
    set db::netTypes() {}
    set clockPins {}
    dict for {cell properties} [array get db::cell] {
        switch -glob [dict get $properties REF_NAME] {
            BUFG* { MarkNets $cell/O GLOBAL_CLOCK }
            IBUFDS_GT* { MarkNets $cell/O LOCAL_CLOCK; MarkNets $cell/ODIV2 LOCAL_CLOCK }
            GND { MarkNets $cell/G GROUND }
            VCC { MarkNets $cell/P POWER }
            FDRE { lappend clockPins $cell/C }
        }
    }
    foreach pin $clockPins {
        if {![info exists db::netTypes([NetAt outer $pin])]} {
            MarkNets $pin LOCAL_CLOCK
        }
    }
}

proc MarkNets {pin type} {
    foreach net [NetsAt outer $pin] {
        foreach segment [Segments $net] {
            set db::netTypes($segment) $type
        }
    }
}

computed net TYPE {
    if {![info exists db::netTypes()]} {
        FindNetTypes
    }
    expr {[info exists db::netTypes($name)] ? $db::netTypes($name) : "SIGNAL"}
}
computed net DRIVER_COUNT { expr {[llength [Drivers $name]] / 2} }
computed net FLAT_PIN_COUNT { llength [LeafPins $name] }
computed net IS_INTERNAL { return 0 }
computed net PARENT { TopSegment $name }
computed net PARENT_CELL { Parent $name }

computed cell PARENT { Parent $name }
computed cell ORIG_REF_NAME { Stored cell $name REF_NAME }
computed cell IS_BLACKBOX { expr {![IsSet cell $name IS_PRIMITIVE] && [IsEmpty $name]} }
computed cell IS_SEQUENTIAL { expr {[Stored cell $name PRIMITIVE_GROUP] eq "FLOP_LATCH"} }

computed pin IS_CONNECTED { llength [NetsAt outer $name] }
computed pin IS_LEAF { IsLeafPin $name }
computed pin REF_PIN_NAME { Leaf $name }
computed pin REF_NAME { Stored cell [Parent $name] REF_NAME }
computed pin PARENT_CELL { Parent $name }

# No device is known: a package pin and its site come into being when they are first named.
kind package_pin
kind site

proc IsPackagePin {name} {
    regexp {^[A-Za-z0-9]+$} $name
}

proc PackagePin {name} {
    if {![Exists package_pin $name]} {
        Add package_pin $name [list SITE [Add site GTHE4_CHANNEL_X0Y[array size db::site]]]
    }
    return $name
}

proc PortsOnPackagePin {pin} {
    lmap port [Members port] {if {[Stored port $port PACKAGE_PIN] eq $pin} {set port} else continue}
}

on_setting port {
    if {$key ne "PACKAGE_PIN" || $value eq {}} {
        return
    }
    if {![IsPackagePin $value]} {
        Fail "'$value' is no package pin."
    }
    foreach other [PortsOnPackagePin [PackagePin $value]] {
        if {$other ne $name} {
            Fail "The port '$name' can't be placed on '$value', which '$other' occupies."
        }
    }
}
