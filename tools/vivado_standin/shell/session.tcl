# What belongs to the running tool and to no project: parameters, scripts, the window.

variable parameters [dict create tcl.collectionResultDisplayLimit 500 general.maxThreads 8]
variable buttons {}

command version {-short} {} {
    variable version
    return [expr {$opt(short) ? $version : "vivado v$version (64-bit)\nA stand-in: nothing here is real."}]
}

command get_param {} {name} {
    variable parameters
    if {![dict exists $parameters $name]} {
        Fail "There is no parameter '$name'."
    }
    dict get $parameters $name
}

command set_param {} {name value} {
    variable parameters
    get_param $name
    if {![string is integer -strict $value]} {
        Fail "The parameter '$name' takes a number, not '$value'."
    }
    dict set parameters $name $value
    return $value
}

command get_hierarchy_separator {} {} {
    return /
}

command start_gui {} {} {
    set ::rdi::mode gui
    return
}

command create_gui_custom_command {
    -name= -menu_name= -description= -command= -toolbar_icon= -show_on_toolbar -run_proc=
} {} {
    variable buttons
    if {[dict exists $buttons [Required name]]} {
        Fail "The custom command '$opt(name)' exists already."
    }
    dict set buttons $opt(name) [Required command]
    return
}

command get_gui_custom_commands {} {{pattern *}} {
    variable buttons
    dict keys $buttons $pattern
}

command remove_gui_custom_commands {} {names} {
    variable buttons
    set buttons [dict remove $buttons {*}$names]
    return
}

# For tests: a click on the button of that name.
proc press {name} {
    variable buttons
    uplevel #0 [dict get $buttons $name]
}

# Like the real tool, this `source` echoes the script unless told not to.
rename ::source TclSource
proc ::source {args} {
    set path [lindex [standin::ReadOptions source {-notrace -quiet -verbose -encoding=} $args opt] 0]
    set text [standin::ReadFile $path]
    if {!$opt(notrace) && ![string match [info library]/* $path]} {
        puts [regsub -all -line ^ [string trimright $text] "# "]
    }
    uplevel 1 [list ::standin::TclSource -encoding [standin::Option encoding utf-8] $path]
}

# The index in data[0] needs no braces.
rename ::unknown TclUnknown
proc ::unknown {args} {
    if {[regexp {^(\d+(:\d+)?|\*)$} $args]} {
        return "\[$args\]"
    }
    uplevel 1 [list ::standin::TclUnknown {*}$args]
}
