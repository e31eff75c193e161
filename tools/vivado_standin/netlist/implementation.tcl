# The design after placement: what an engineering change does to it, its reports, bitstreams and checkpoints.
#
# No device is known. Once the design is placed, all its cells count as placed, but only those that a design's script
# has put on a BEL have one. Two LUTs may share a slot, as SLICE_X0Y0/A5LUT and SLICE_X0Y0/A6LUT do.

kind bel
tables unplaced    ;# cell -> nothing
tables slotDrivers ;# cell in a shared slot -> what drove its inputs when it was placed

# For tests: what the reports say.
variable routingErrors 0
variable timingMet 1
variable emptyReports 0

# For tools/example: a channel to the console of the simulated probe, whose FPGA gets the debug core of each new
# implementation and bitstream.
variable probe {}

proc MarkPlaced {} {
    foreach design [Members design] {
        Store design $design PLACED 1
    }
}

proc IsPlaced {} {
    IsSet design [lindex [Members design] 0] PLACED
}

proc NeedPlaced {} {
    if {![IsPlaced] || [array size db::unplaced]} {
        Fail "The design isn't fully placed. Please run place_design."
    }
}

computed cell STATUS { expr {[IsPlaced] && ![info exists db::unplaced($name)] ? "PLACED" : "UNPLACED"} }

proc InputDrivers {cell} {
    lmap pin [Members pin $cell] {lmap net [NetsAt outer $pin] {Drivers $net}}
}

# For a design's script, when the LUTs are connected. With other nets they can't be routed there.
proc ShareSlot {slot first second} {
    foreach cell [list $first $second] size {5 6} {
        Store cell $cell BEL [Add bel $slot${size}LUT [list CELL $cell]]
        set db::slotDrivers($cell) [InputDrivers $cell]
    }
}

query design bel
relation cell bel { Words [Stored cell $name BEL] }
relation bel cell { list [Stored bel $name CELL] }

design_command unplace_cell {} {cells} {
    foreach cell [Names cell $cells] {
        foreach bel [Words [Stored cell $cell BEL]] {
            Remove bel $bel
        }
        Store cell $cell BEL {}
        unset -nocomplain db::slotDrivers($cell)
        set db::unplaced($cell) {}
    }
}

design_command place_design {} {} {
    Clear unplaced
    MarkPlaced
}

design_command route_design {} {} {
    NeedPlaced
}

# Reports

proc Report {text} {
    upvar 1 opt opt
    variable emptyReports
    if {![info exists opt(file)]} {
        return [puts $text]
    }
    WriteFile $opt(file) [expr {$emptyReports ? "" : $text}]
    return
}

design_command report_route_status {-file=} {} {
    variable routingErrors
    set errors $routingErrors
    foreach {cell drivers} [array get db::slotDrivers] {
        incr errors [expr {[InputDrivers $cell] ne $drivers}]
    }
    Report [format "Design Route Status\n   # of logical nets.......... : %7d :\n   # of nets with routing errors : %7d :" \
        [array size db::net] $errors]
}

design_command report_timing_summary {-file= -no_detailed_paths} {} {
    variable timingMet
    Report "Design Timing Summary\n[expr {$timingMet ? "All timing constraints are met." : "Timing constraints are not met."}]"
}

design_command report_design_analysis {-file= -max_paths= -setup -name=} {} {
    Report "Setup Path Characteristics 1-[Option max_paths 1]\nPath #1: slack -0.125 ns"
}

# Files

# The net that drives a pin, by its name at the driver; or 0, 1 or open.
proc SourceOf {pin} {
    lassign [concat {*}[lmap net [NetsAt outer $pin] {Drivers $net}]] kind driver
    if {$kind ne "pin"} {
        return [expr {$kind eq "port" ? $driver : "open"}]
    }
    switch [Stored cell [Parent $driver] REF_NAME] {
        GND { return 0 }
        VCC { return 1 }
    }
    NetAt outer $driver
}

# A text for tests to read: a line "pin source" for each probe pin, and for the inputs of each ECO register.
design_command write_bitstream {-force} {path} {
    NeedPlaced
    set pins [lsearch -all -inline -regexp [array names db::pin] \
        {^[^/]+/cu\d+_dg\d+_(Trig|Data)\[\d+\]$|/reg_eco_id_reg\[\d+\]/(D|CE)$}]
    WriteFile $path [join [lmap pin [lsort -dictionary $pins] {format "%s %s" $pin [SourceOf $pin]}] \n] $opt(force)
    LoadFpga
}

# A little later, as by hand: the program first has to record what it has changed.
proc LoadFpga {} {
    variable probe
    set newest [lindex [lsort -dictionary [array names db::cell */i_rom]] end]
    if {$probe ne {} && $newest ne {}} {
        after 2000 [list puts $probe "--load [CoreId $newest]"]
    }
}

# The ROM has the UUID behind its first word. The number of the last ECO is on the inputs of a register.
proc CoreId {rom} {
    set uuid [regsub {(.{8})(.{4})(.{4})(.{4})} [join [lrange [Stored cell $rom ROM] 1 4] {}] {\1-\2-\3-\4-}]
    for {set bit 15} {$bit >= 0} {incr bit -1} {
        append ecoId [expr {[SourceOf [Parent $rom]/i_registers/reg_eco_id_reg\[$bit\]/D] eq "1"}]
    }
    return $uuid:[scan $ecoId %b]
}

design_command write_checkpoint {-force} {path} {
    WriteFile $path [Snapshot] $opt(force)
}

command read_checkpoint {} {path} {
    Restore [ReadFile $path]
}
