# The command line, the log and the console.

namespace eval ::rdi {
    variable mode gui
}

proc Start {arguments} {
    set arguments [UseUtf8 $arguments]
    if {[info exists ::env(VIVADO_STANDIN_INIT)]} {
        uplevel #0 [list source -notrace $::env(VIVADO_STANDIN_INIT)]
    }
    if {[catch {ReadCommandLine $arguments} scripts]} {
        puts stderr $scripts
        exit 1
    }
    puts "****** Stand-in for Vivado v[version -short]: the tool and its designs are simulated."
    foreach script $scripts {
        if {[catch {uplevel #0 [list source {*}$script]} message]} {
            puts $message
            if {$::rdi::mode eq "batch"} {
                exit 1
            }
        }
    }
    if {$::rdi::mode eq "batch"} {
        exit 0
    }
    RunConsole
}

# The real tool's wrapper script sets a UTF-8 locale, whatever the caller has.
proc UseUtf8 {arguments} {
    set raw [lmap argument $arguments {encoding convertto $argument}]
    encoding system utf-8
    foreach channel {stdin stdout stderr} {
        fconfigure $channel -encoding utf-8 -buffering line
    }
    lmap argument $raw {encoding convertfrom $argument}
}

# Returns, for each script, the arguments of its `source`.
proc ReadCommandLine {arguments} {
    set scripts {}
    set trace {}
    set ::argv {}
    while {[llength $arguments]} {
        set arguments [lassign $arguments option]
        if {$option in {-mode -source -log -journal}} {
            set arguments [lassign $arguments value]
        }
        switch -- $option {
            -version { puts [version]; exit 0 }
            -mode { set ::rdi::mode $value }
            -source { lappend scripts $value }
            -notrace { set trace -notrace }
            -log { chan push stdout [list ::standin::CopyToLog [open $value wb]] }
            -journal { WriteFile $value "# The stand-in keeps no journal." }
            -nolog - -nojournal {}
            -tclargs { set ::argv $arguments; set arguments {} }
            default { Fail "Unknown option '$option'." }
        }
    }
    if {$::rdi::mode ni {gui tcl batch}} {
        Fail "Unknown mode '$::rdi::mode'."
    }
    set ::argc [llength $::argv]
    lmap script $scripts {list {*}$trace $script}
}

proc CopyToLog {log operation channel {bytes {}}} {
    switch $operation {
        initialize { return {initialize finalize write} }
        finalize { close $log }
        write {
            puts -nonewline $log $bytes
            flush $log
            return $bytes
        }
    }
}

# Takes commands from the standard input until it ends, and handles events in between.
proc RunConsole {} {
    variable typed {}
    fileevent stdin readable ::standin::ReadConsoleLine
    vwait ::standin::forever
}

proc ReadConsoleLine {} {
    variable typed
    if {[gets stdin line] < 0} {
        exit 0
    }
    append typed $line \n
    if {![info complete $typed]} {
        return
    }
    set script $typed
    set typed {}
    fileevent stdin readable {}
    catch {uplevel #0 $script} result
    if {$result ne {}} {
        puts $result
    }
    fileevent stdin readable ::standin::ReadConsoleLine
}
