# Clocks and constraints. Nothing is timed: clocks are followed through buffers, exceptions only checked and kept.

kind clock
tables constraints ;# `lines` -> what `write_xdc` writes beside clocks and pins

variable constrainedCell {} ;# the cell whose constraints are being read

query design clock

design_command create_clock {-period= -name= -waveform= -add} {objects} {
    if {![string is double -strict [Required period]] || $opt(period) <= 0} {
        Fail "'$opt(period)' is no period."
    }
    lassign [Objects {port pin net} $objects] kind source
    set name [Option name $source]
    if {[Exists clock $name]} {
        Warn "The clock '$name' is defined anew."
        Remove clock $name
    }
    Add clock $name [list PERIOD [format %.3f $opt(period)] SOURCE_PINS $source SOURCE_KIND $kind]
    Result clock [list $name]
}

proc ClockSource {clock} {
    list [Stored clock $clock SOURCE_KIND] [Stored clock $clock SOURCE_PINS]
}

proc NetsOf {kind name} {
    switch $kind {
        net { list $name }
        port { NetsAt port $name }
        pin { concat [NetsAt outer $name] [NetsAt inner $name] }
        cell { concat {*}[lmap pin [Members pin $name] {NetsAt outer $pin}] }
    }
}

proc ClocksAt {kind name} {
    set clocks {}
    foreach net [NetsOf $kind $name] {
        lappend clocks {*}[ClocksOnNet $net]
    }
    foreach clock [Members clock] {
        if {[ClockSource $clock] eq [list $kind $name]} {
            lappend clocks $clock
        }
    }
    return $clocks
}

proc ClocksOnNet {net} {
    set segments [Segments $net]
    set clocks [lmap clock [Members clock] {
        if {[lindex [NetsOf {*}[ClockSource $clock]] 0] in $segments} {set clock} else continue
    }]
    lassign [Drivers $net] kind driver
    if {$clocks eq {} && $kind eq "pin" && [string match *BUF* [Property pin $driver REF_NAME]]} {
        return [ClocksAt pin [Parent $driver]/I]
    }
    return $clocks
}

foreach from {net pin port cell} {
    relation $from clock "ClocksAt $from \$name"
}
relation clock net { NetsOf {*}[ClockSource $name] }
relation clock port { expr {[Stored clock $name SOURCE_KIND] eq "port" ? [lrange [ClockSource $name] 1 1] : {}} }

# Goes back through the logic to the clock pins of flip-flops and to the input ports.
design_command all_fanin {-flat -startpoints_only} {objects} {
    set nets {}
    foreach {kind name} [Objects {net pin port} $objects] {
        lappend nets {*}[NetsOf $kind $name]
    }
    set found {pin {} port {}}
    for {set i 0} {$i < [llength $nets]} {incr i} {
        foreach {kind driver} [Drivers [lindex $nets $i]] {
            if {[incr seen($driver)] > 1} {
                continue
            }
            if {$kind eq "port"} {
                dict lappend found port $driver
            } elseif {[IsSet cell [Parent $driver] IS_SEQUENTIAL]} {
                dict lappend found pin [Parent $driver]/C
            } else {
                lappend nets {*}[NetsOf cell [Parent $driver]]
            }
        }
    }
    string trim [join [lmap {kind names} $found {Result $kind $names}]]
}

design_command set_false_path {-from= -to= -through=} {} {
    KeepException set_false_path
}

design_command set_max_delay {-from= -to= -through= -datapath_only} {delay} {
    KeepException [list set_max_delay $delay]
}

proc KeepException {line} {
    upvar 1 opt opt
    foreach option {from through to} {
        if {[info exists opt($option)]} {
            set objects [Objects {pin cell port clock net} $opt($option)]
            append line " -$option \[get_[lindex $objects 0]s [list [lmap {- name} $objects {set name}]]\]"
        }
    }
    lappend db::constraints(lines) $line
    return
}

# Kept like an exception, since no clock is followed through a register.
design_command create_generated_clock {-source= -divide_by=} {pins} {
    lassign [lmap text [list [Required source] $pins] {
        string cat {[get_pins } [list [list [lindex [Objects pin $text] 1]]] {]}
    }] source pin
    lappend db::constraints(lines) "create_generated_clock -divide_by [Required divide_by] -source $source $pin"
    return
}

# Without an open design the file only joins the project.
project_command read_xdc {-no_add -cells= -ref= -unmanaged} {files} {
    foreach path [FileList $files] {
        if {!$opt(no_add)} {
            AddFile $path constrs_1
        }
        if {$opt(no_add) || [array size db::design]} {
            NeedOpen design read_xdc
            foreach cell [ConstrainedCells] {
                ReadConstraints $path $cell
            }
        }
    }
}

proc ConstrainedCells {} {
    upvar 1 opt opt
    if {[info exists opt(cells)]} {
        return [Names cell $opt(cells)]
    }
    if {![info exists opt(ref)]} {
        return {{}}
    }
    set cells [lmap cell [lrange [Scopes {}] 1 end] {
        if {[Stored cell $cell REF_NAME] eq $opt(ref)} {set cell} else continue
    }]
    if {$cells eq {}} {
        Fail "There is no cell with the reference '$opt(ref)'."
    }
    return $cells
}

proc ReadConstraints {path cell} {
    variable instance
    variable constrainedCell $cell
    set before $instance
    EnterInstance $cell
    try {
        uplevel #0 [list source -notrace $path]
    } finally {
        set constrainedCell {}
        EnterInstance $before
    }
}

design_command write_xdc {-force} {path} {
    set lines {}
    foreach port [Members port] {
        dict for {key value} [dict remove $db::port($port) DIRECTION] {
            lappend lines "[list set_property $key $value] \[[list get_ports [list $port]]\]"
        }
    }
    foreach clock [Members clock] {
        lassign [ClockSource $clock] kind source
        set create [list create_clock -period [Stored clock $clock PERIOD] -name $clock]
        lappend lines "$create \[[list get_${kind}s [list $source]]\]"
    }
    WriteFile $path [join [concat $lines {*}[dict values [array get db::constraints]]] \n] $opt(force)
}
