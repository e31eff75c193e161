# Runs. Synthesis is done when `launch_runs` returns. An implementation does nothing but go through its states,
# one further each time that it is asked, so that no test depends on the clock.

kind run {STEPS.SYNTH_DESIGN.ARGS.FLATTEN_HIERARCHY {STEPS.SYNTH_DESIGN.ARGS.MORE OPTIONS}}

# For tests: how an implementation ends. One of complete, failed_timing, error and never, or bitstream_error, which
# fails after the timing has, too.
variable implementationEnd complete

proc AddRun {name flow} {
    set isSynthesis [expr {$flow eq "synthesis"}]
    Add run $name [list IS_SYNTHESIS $isSynthesis IS_IMPLEMENTATION [expr {!$isSynthesis}] STATES {{Not started}}]
}

query project run

project_command create_run {-parent_run= -flow=} {name} {
    Result run [list [AddRun $name [expr {[info exists opt(parent_run)] ? "implementation" : "synthesis"}]]]
}

computed run DIRECTORY { file join [ProjectFolder runs] $name }

computed run STATUS {
    set states [Stored run $name STATES]
    if {[llength $states] > 1} {
        Store run $name STATES [lrange $states 1 end]
        if {[llength $states] == 2 && [string match *Complete* [lindex $states 1]]} {
            LoadFpga
        }
    }
    # The open design stands for the run's result.
    if {[IsSet run $name IS_IMPLEMENTATION] && [string match *Complete* [lindex $states 0]]} {
        MarkPlaced
    }
    lindex $states 0
}

computed run PROGRESS {
    expr {[string match *Complete* [lindex [Stored run $name STATES] 0]] ? "100%" : "0%"}
}

project_command reset_run {} {runs} {
    foreach run [Names run $runs] {
        Store run $run STATES {{Not started}}
    }
}

project_command launch_runs {-jobs= -to_step=} {runs} {
    if {![string is digit -strict [Option jobs 1]] || [Option jobs 1] < 1} {
        Fail "'$opt(jobs)' is no number of jobs."
    }
    foreach run [Names run $runs] {
        if {[Stored run $run STATES] ne {{Not started}}} {
            Fail "The run '$run' needs to be reset before it is launched."
        }
        if {[IsSet run $run IS_SYNTHESIS]} {
            Store run $run STATES [list [expr {[Synthesise $run] ? "synth_design Complete!" : "synth_design ERROR"}]]
        } else {
            Store run $run STATES [ImplementationStates [Option to_step route_design]]
        }
    }
}

proc ImplementationStates {lastStep} {
    variable implementationEnd
    if {$lastStep ni {route_design write_bitstream write_device_image}} {
        Fail "There is no step '$lastStep'."
    }
    set states {{Running place_design...} {Running route_design...}}
    if {$implementationEnd eq "never"} {
        return $states
    }
    if {$implementationEnd eq "error"} {
        return [lappend states "route_design ERROR"]
    }
    lappend states "route_design Complete[expr {$implementationEnd eq "complete" ? "!" : ", Failed Timing!"}]"
    if {$lastStep ne "route_design"} {
        lappend states "Running $lastStep..." "$lastStep [expr {$implementationEnd eq "bitstream_error" ? "ERROR" : "Complete!"}]"
    }
    return $states
}

project_command wait_on_run {} {name} {
    set run [One run $name]
    Store run $run STATES [lrange [Stored run $run STATES] end end]
    puts "$run finished"
    if {[string match *ERROR [Property run $run STATUS]]} {
        Fail "The run '$run' failed."
    }
}

project_command open_run {-name=} {name} {
    set run [One run $name]
    if {![IsSet run $run IS_SYNTHESIS] || [Property run $run PROGRESS] ne "100%"} {
        Fail "The run '$run' has no netlist."
    }
    OpenSynthesised $run [Option name $run]
}
