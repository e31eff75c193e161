# How a command of the tool is defined, reads its options, and fails.

variable quiet 0
variable hooks {}

proc Fail {text} {
    return -code error "ERROR: \[Stand-in\] $text"
}

proc Warn {text} {
    variable quiet
    if {!$quiet} {
        puts "WARNING: \[Stand-in\] $text"
    }
}

# Defines a command. An option that ends in "=" takes a value. The body finds the options in the array `opt`:
# switches as 0 or 1, the others only when they were given. The remaining words are its parameters.
proc command {name options parameters body} {
    proc Do_$name $parameters "upvar 1 opt opt\n$body"
    proc ::$name args "::standin::Run $name {$options -quiet -verbose} \$args"
}

proc design_command {name options parameters body} {
    command $name $options $parameters "NeedOpen design $name\n$body"
}

proc project_command {name options parameters body} {
    command $name $options $parameters "NeedOpen project $name\n$body"
}

proc NeedOpen {kind name} {
    if {![array size db::$kind]} {
        Fail "No open $kind. Please open one before '$name'."
    }
}

# For tests: runs a script ahead of every command whose words match the pattern. An error there is the command's.
proc before {pattern script} {
    variable hooks
    lappend hooks $pattern $script
}

proc Run {name options words} {
    variable hooks
    variable quiet
    foreach {pattern script} $hooks {
        if {[string match $pattern [join [list $name {*}$words]]]} {
            uplevel #0 $script
        }
    }
    set rest [ReadOptions $name $options $words opt]
    set wasQuiet $quiet
    set quiet $opt(quiet)
    try {
        Do_$name {*}$rest
    } trap {TCL WRONGARGS} {} {
        Fail "Wrong number of arguments for '$name'."
    } on error {message details} {
        if {!$quiet} {
            return -options $details $message
        }
    } finally {
        set quiet $wasQuiet
    }
}

proc ReadOptions {name options words optName} {
    upvar 1 $optName opt
    foreach option $options {
        if {[string index $option end] ne "="} {
            set opt([string range $option 1 end]) 0
        }
    }
    set rest {}
    for {set i 0} {$i < [llength $words]} {incr i} {
        set word [lindex $words $i]
        if {![regexp {^-[A-Za-z]} $word]} {
            lappend rest $word
            continue
        }
        set option [FindOption $name $options $word]
        if {[string index $option end] ne "="} {
            set opt([string range $option 1 end]) 1
        } elseif {[incr i] < [llength $words]} {
            set opt([string range $option 1 end-1]) [lindex $words $i]
        } else {
            Fail "Missing value for option '$word' of '$name'."
        }
    }
    return $rest
}

# An option may be cut short as long as it stays the only one.
proc FindOption {name options word} {
    foreach whole [list $word $word=] {
        if {$whole in $options} {
            return $whole
        }
    }
    set found [lsearch -all -inline $options [Literal $word]*]
    if {[llength $found] != 1} {
        Fail "[expr {$found eq {} ? "Unknown" : "Ambiguous"}] option '$word' of '$name'."
    }
    return [lindex $found 0]
}

# The value of an option of the calling command.
proc Option {key {default {}}} {
    upvar 1 opt opt
    if {[info exists opt($key)]} {
        return $opt($key)
    }
    return $default
}

proc Required {key} {
    upvar 1 opt opt
    if {![info exists opt($key)]} {
        Fail "The option '-$key' is missing."
    }
    return $opt($key)
}

proc NeedFile {path} {
    if {![file isfile $path]} {
        Fail "File '$path' does not exist."
    }
    return [file normalize $path]
}

proc ReadFile {path} {
    set channel [open [NeedFile $path]]
    try {
        return [read $channel]
    } finally {
        close $channel
    }
}

proc WriteFile {path text {force 1}} {
    if {!$force && [file exists $path]} {
        Fail "File '$path' exists already. Use -force to replace it."
    }
    set channel [open $path w]
    puts $channel $text
    close $channel
    return [file normalize $path]
}
