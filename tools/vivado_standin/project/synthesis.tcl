# Synthesis by GHDL, which reads the project's VHDL files in the order in which they were added.
#
# What GHDL makes stays in the run's folder as <top>.v. The netlist takes only its outline from that: the top's
# ports, the hierarchy, the reference clock's buffer, the contents of ROMs, and the registers whose signals have the
# attribute keep or async_reg.

proc Synthesise {run} {
    set folder [Property run $run DIRECTORY]
    set top [Stored fileset sources_1 TOP]
    file delete -force $folder
    file mkdir $folder
    puts "Launched $run...\nRun output will be captured here: $folder/runme.log"
    set log [open $folder/runme.log w]
    set before [Snapshot]
    set failed [catch {
        set vhdl [RunGhdlSynthesis $folder $top $log]
        OpenDesign $run $top
        BuildOutline $top [VerilogModules [ReadFile $folder/$top.v]] $vhdl
        ReadProjectConstraints USED_IN_SYNTHESIS
        WriteFile $folder/$top.edf [DesignAsEdif]
    } message]
    Restore $before
    puts $log [expr {$failed ? "ERROR: [regsub {^ERROR: } $message {}]" : "Synthesis of $top is complete."}]
    close $log
    expr {!$failed}
}

proc OpenSynthesised {run name} {
    lassign [ReadEdif [Property run $run DIRECTORY]/[Stored fileset sources_1 TOP].edf] top modules
    set design [OpenDesign $name $top]
    FillCell {} $top $modules
    ReadProjectConstraints USED_IN_IMPLEMENTATION
    return $design
}

proc FilesOfType {pattern} {
    lmap path [Members file] {if {[string match $pattern [Stored file $path FILE_TYPE]]} {set path} else continue}
}

proc ReadProjectConstraints {use} {
    foreach path [FilesOfType XDC] {
        if {[IsSet file $path $use]} {
            ReadConstraints $path {}
        }
    }
}

# Returns all the VHDL as one text, without comments.
proc RunGhdlSynthesis {folder top log} {
    set sources [FilesOfType VHDL*]
    if {$top eq {} || $sources eq {}} {
        Fail "The project has no top, or no VHDL."
    }
    Ghdl $log -a --std=08 --workdir=$folder {*}$sources

    # GHDL 2.0 crashes on the attributes of ports. It looks for a memory's file beside the source that reads it.
    set copies $folder/without_port_attributes
    file mkdir $copies
    foreach path [FilesOfType "Memory File"] {
        file copy $path $copies
    }
    set texts [lmap path $sources {WithoutPortAttributes [ReadFile $path]}]
    set paths [lmap path $sources text $texts {WriteFile $copies/[file tail $path] $text 0}]
    Ghdl $log --synth --std=08 --out=verilog -Wno-binding {*}$paths -e $top > $folder/$top.v
    regsub -all -- {--[^\n]*} [join $texts \n] {}
}

proc WithoutPortAttributes {vhdl} {
    set inEntity 0
    join [lmap line [split $vhdl \n] {
        if {[regexp -nocase {^\s*(entity|architecture|package)\s} $line -> unit]} {
            set inEntity [string equal -nocase $unit entity]
        }
        if {$inEntity && [regexp -nocase {^\s*attribute\s+\w+\s+of\s} $line]} {
            set line {}
        }
        set line
    }] \n
}

proc Ghdl {log args} {
    set messages [file tempfile path]
    file delete $path
    set failed [catch {exec ghdl {*}$args 2>@ $messages} problem]
    seek $messages 0
    foreach line [split [read $messages] \n] {
        if {[regexp {:\d+:\d+:(warning|note):} $line]} {
            puts $log "INFO: \[GHDL\] $line"
        } elseif {[regexp {:\d+:\d+:|^\S*ghdl\S*:} $line]} {
            puts $log "ERROR: \[GHDL\] [string trimright $line .]."
        }
    }
    close $messages
    if {$failed} {
        Fail "GHDL failed: [lindex [split $problem \n] end]."
    }
}

# name in lower case -> text
proc VerilogModules {verilog} {
    set modules {}
    foreach text [split [string map [list "\nmodule " \0] \n$verilog] \0] {
        if {[regexp {^\S+} $text name]} {
            dict set modules [string tolower $name] $text
        }
    }
    return $modules
}

# entity -> its text, with that of the architecture behind it
proc VhdlEntities {vhdl} {
    set entities {}
    foreach text [lrange [split [regsub -all -line -nocase {^\s*entity\s+(?=\w+\s+is)} $vhdl \0] \0] 1 end] {
        dict set entities [regexp -inline {^\w+} $text] $text
    }
    return $entities
}

proc BuildOutline {top modules vhdl} {
    set entities [VhdlEntities $vhdl]
    set module [dict get $modules [string tolower $top]]
    set header [string range $module 0 [string first ");" $module]]
    foreach {- direction left name} [regexp -all -inline {(input|output|inout)\s+(?:\[(\d+):0\] )?(\w+)} $header] {
        # GHDL shows a vector of one bit as a plain port.
        if {$left eq {} && [regexp -nocase "\\m$name\\s*:\\s*\\w+\\s+std_logic_vector" [dict get $entities $top]]} {
            set left 0
        }
        foreach bit [BitsOf $name $left] {
            Add port $bit [list DIRECTION [dict get {input IN output OUT inout INOUT} $direction]]
            Attach port $bit [expr {$direction eq "output" ? [DrivenNet $bit] : [Add net $bit]}]
        }
    }
    AddInside {} $module $top $modules $entities
}

proc BitsOf {name left} {
    if {$left eq {}} {
        return [list $name]
    }
    for {set i 0} {$i <= $left} {incr i} {
        lappend bits "$name\[$i\]"
    }
    return $bits
}

proc DrivenNet {net} {
    Attach outer [AddPrimitive ${net}_i LUT1]/O [Add net $net]
    return $net
}

proc AddInside {cell module entity modules entities} {
    set kept {attribute\s+(?:keep|async_reg)\s+of\s+(\w+)\s*:\s*signal}
    foreach {- signal} [regexp -all -inline -nocase $kept [dict get $entities $entity]] {
        if {[regexp -nocase -line "^  (?:reg|wire) (?:\\\[(\\d+):0\\\] )?$signal;" $module -> left]} {
            AddRegister [Child $cell $signal] $left
        }
    }
    set buffer {^  (IBUFDS_GTE\d) (?:#\(\s*\.REFCLK_HROW_CK_SEL\((\S+)\)\)\s*)?(\w+) \($}
    foreach {- reference setting label} [regexp -all -inline -line $buffer $module] {
        set path [AddPrimitive [Child $cell $label] $reference]
        Store cell $path REFCLK_HROW_CK_SEL $setting
        Connect gt_RefClk_p pin $path/I 1
        Connect gt_RefClk_n pin $path/IB 1
    }
    foreach {- used label} [regexp -all -inline -line {^  (\w+) (\w+) \($} $module] {
        # The name of a module is that of its entity, followed by its generics. Components have no entity.
        set fitting [lmap name [dict keys $entities] {
            if {[regexp -nocase "^${name}(_\[0-9a-f\]+)*\$" $used]} {set name} else continue
        }]
        if {$fitting ne {}} {
            set inner [lindex [lsort $fitting] end]
            set path [AddModule [Child $cell $label] $inner]
            AddInside $path [dict get $modules [string tolower $used]] $inner $modules $entities
            if {[regexp {read_mode is "([^"]+)"} [dict get $entities $inner] -> contents]} {
                Store cell $path ROM [ReadFile [lsearch -inline [FilesOfType "Memory File"] */$contents]]
            }
        }
    }
}

proc AddRegister {signal left} {
    set enable [DrivenNet ${signal}_enable]
    foreach cell [BitsOf ${signal}_reg $left] next [BitsOf ${signal}_next $left] net [BitsOf $signal $left] {
        AddPrimitive $cell FDRE
        Attach outer $cell/CE $enable
        Attach outer $cell/D [DrivenNet $next]
        Attach outer $cell/Q [Add net $net]
    }
}
