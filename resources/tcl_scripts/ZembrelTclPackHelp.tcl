# The help of the console. ZembrelTclHelpText.txt has a line for each procedure: its name, the short help and the
# long help, with a tab between them. In the long help a backslash begins a new line.

set myLocation [file normalize [info script]]
set file_path [file dirname $myLocation]

proc arrayval {array {pattern *}} {
    upvar 1 $array values
    if {![array exists values]} {
        error "\"$array\" isn't an array"
    }
    set keys [array names values $pattern]
    set width [tcl::mathfunc::max 0 {*}[lmap key $keys {string length $key}]]
    return [join [lsort [lmap key $keys {format "%-*s : %s" $width $key $values($key)}]] \n]
}

proc help {{procname -1}} {
    if {$procname == -1} {
        return [arrayval ::shorthelptext]
    }
    if {![info exists ::helptext($procname)]} {
        return "*** Procedure does not exist"
    }
    foreach line [split $::helptext($procname) \\] {
        puts $line
    }
}

proc fullhelp {} {
    return [arrayval ::helptext]
}

proc addshorthelp {procname text} {
    set ::shorthelptext($procname) $text
}

proc addhelp {procname text} {
    set ::helptext($procname) $text
}

proc populatehelp {filename} {
    set file [open $filename]
    set records [split [read $file] \n]
    close $file
    foreach record $records {
        if {$record ne ""} {
            lassign [split $record \t] name short long
            addhelp $name $long
            addshorthelp $name $short
        }
    }
}

populatehelp $file_path/ZembrelTclHelpText.txt
