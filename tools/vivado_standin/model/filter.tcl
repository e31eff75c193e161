# Patterns, and the expressions of -filter.

# Makes the brackets of a pattern stand for themselves in `string match`.
proc Literal {pattern} {
    string map {\[ \\[ \] \\] \\ \\\\} $pattern
}

proc PatternAsRegexp {pattern isRegexp nocase} {
    if {!$isRegexp} {
        set pattern [string map {* .* ? .} [regsub -all {[][\\.+^$|(){}]} $pattern {\\&}]]
    }
    set whole "[expr {$nocase ? {(?i)} : {}}]^(?:$pattern)\$"
    if {[catch {regexp $whole {}}]} {
        Fail "'$pattern' is no regular expression."
    }
    return $whole
}

# The expression becomes one of Tcl. Its values are passed beside it, so that none of them is ever evaluated.
proc Filter {kind names expression isRegexp nocase} {
    set comparison {^([\w.]+)\s*(==|!=|=~|!~|<=|>=|<|>)\s*(?:"((?:[^"\\]|\\.)*)"|((?:(?!&&|\|\|)[^\s()"])+))}
    set condition {}
    set values {}
    for {set rest [string trim $expression]} {$rest ne {}} {} {
        if {[regexp $comparison $rest token key operator quoted bare]} {
            set value [string map {\\" \"} $quoted]$bare
            append condition [Comparison [string toupper $key] $operator $value $isRegexp $nocase values]
        } elseif {[regexp {^[\w.]+} $rest token]} {
            append condition "\[IsSet \$kind \$name [string toupper $token]\]"
        } elseif {[regexp {^(&&|\|\||[()!])} $rest token]} {
            append condition " $token "
        } else {
            Fail "The filter '$expression' can't be read at '$rest'."
        }
        set rest [string trimleft [string range $rest [string length $token] end]]
    }
    if {$condition eq {}} {
        return $names
    }
    set loop "lmap name \$names {if {$condition} {set name} else continue}"
    try {
        apply [list {kind names values} $loop ::standin] $kind $names $values
    } trap {TCL PARSE} {} {
        Fail "The filter '$expression' can't be read."
    }
}

proc Comparison {key operator value isRegexp nocase valuesName} {
    upvar 1 $valuesName values
    set found "\[Property \$kind \$name $key\]"
    set wanted "\[lindex \$values [llength $values]\]"
    set not [expr {[string index $operator 0] eq "!" ? "!" : ""}]
    set case [expr {$nocase ? "-nocase" : ""}]
    if {[IsBoolean $key] && [string is boolean -strict $value]} {
        return "${not}(\[IsSet \$kind \$name $key\] == [string is true $value])"
    }
    if {$operator in {== !=}} {
        lappend values $value
        return "$not\[string equal $case $found $wanted\]"
    }
    if {$operator ni {=~ !~}} {
        lappend values $value
        return "($found $operator $wanted)"
    }
    if {$isRegexp} {
        lappend values [PatternAsRegexp $value 1 $nocase]
        return "$not\[regexp -- $wanted $found\]"
    }
    lappend values [Literal $value]
    return "$not\[string match $case $wanted $found\]"
}

command filter {-regexp -nocase} {objects expression} {
    if {[llength [Words $objects]] == 0} {
        return
    }
    set found [Objects [AllKinds] $objects]
    set kind [lindex $found 0]
    Result $kind [Filter $kind [Names $kind $objects] $expression $opt(regexp) $opt(nocase)]
}
