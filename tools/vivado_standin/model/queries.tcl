# What all get_... commands share: patterns, -hierarchical, -of_objects and -filter.

variable queryOptions {-filter= -of_objects= -regexp -nocase}

# Defines get_<kind>s for a kind that needs nothing of its own.
proc query {needs kind} {
    variable queryOptions
    ${needs}_command get_${kind}s $queryOptions args "Answer $kind \[Find $kind \$args\]"
}

# Defines what -of_objects finds: the objects of the kind `to` that belong to `$name`, which is a `from`.
proc relation {from to body} {
    variable relations
    dict set relations $to $from [list name $body ::standin]
}

# The candidates of the calling query, before its filter.
proc Find {kind words} {
    upvar 1 opt opt
    set patterns {}
    foreach word $words {
        lappend patterns {*}[expr {$opt(regexp) ? [regexp -all -inline {\S+} $word] : [Words $word]}]
    }
    if {[info exists opt(of_objects)]} {
        set names [Related $kind $opt(of_objects)]
        if {$patterns eq {}} {
            return $names
        }
        set wanted [lmap pattern $patterns {PatternAsRegexp $pattern $opt(regexp) $opt(nocase)}]
        return [lmap name $names {if {[FitsAny $wanted $name]} {set name} else continue}]
    }
    if {$words eq {}} {
        return [Match $kind * 0 0 [Option hierarchical 0]]
    }
    set names {}
    foreach pattern $patterns {
        lappend names {*}[Match $kind $pattern $opt(regexp) $opt(nocase) [Option hierarchical 0]]
    }
    Unique $names
}

proc FitsAny {expressions name} {
    foreach expression $expressions {
        if {[regexp $expression $name] || [regexp $expression [Leaf $name]]} {
            return 1
        }
    }
    return 0
}

proc Filtered {kind names} {
    upvar 1 opt opt
    Filter $kind $names [Option filter] $opt(regexp) $opt(nocase)
}

proc Answer {kind names} {
    upvar 1 opt opt
    Found $kind [Filtered $kind $names]
}

proc Found {kind names} {
    if {[llength $names] == 0} {
        Warn "No ${kind}s matched."
    }
    Result $kind $names
}

proc Related {kind objects} {
    variable relations
    if {[llength [Words $objects]] == 0} {
        return {}
    }
    if {![dict exists $relations $kind]} {
        Fail "-of_objects finds no ${kind}s."
    }
    set ways [dict get $relations $kind]
    set names {}
    foreach {from name} [Objects [dict keys $ways] $objects] {
        lappend names {*}[apply [dict get $ways $from] $name]
    }
    Unique $names
}

proc Match {kind pattern isRegexp nocase everywhere} {
    variable instance
    variable returnedAs
    if {![IsHierarchical $kind]} {
        # A file is also known by its name alone.
        set wanted [list [PatternAsRegexp $pattern $isRegexp $nocase]]
        return [lmap name [Members $kind] {if {[FitsAny $wanted $name]} {set name} else continue}]
    }
    # The result of another query is an object, wherever the current instance is.
    if {!$everywhere && [info exists returnedAs($pattern)] && [Exists $kind $pattern]} {
        return [list $pattern]
    }
    if {$kind eq "pin" && $pattern eq "*"} {
        set pattern */*
    }
    set names {}
    foreach scope [expr {$everywhere ? [Scopes $instance] : [list $instance]}] {
        lappend names {*}[MatchPath $kind $scope [split $pattern /] $isRegexp $nocase]
    }
    # With -hierarchical a regular expression is held against the whole path as well.
    if {$everywhere && $isRegexp} {
        set whole [PatternAsRegexp $pattern 1 $nocase]
        set names [Unique [concat $names [lsearch -all -inline -regexp [Match $kind * 0 0 1] $whole]]]
    }
    return $names
}

# A cell and all cells below it that can hold something.
proc Scopes {cell} {
    set scopes [list $cell]
    foreach child [Members cell $cell] {
        if {![IsSet cell $child IS_PRIMITIVE]} {
            lappend scopes {*}[Scopes $child]
        }
    }
    return $scopes
}

# Goes down one level for each step of a pattern; no wildcard crosses a level.
proc MatchPath {kind scope steps isRegexp nocase} {
    set rest [lassign $steps step]
    set stepKind [expr {[llength $rest] ? "cell" : $kind}]
    if {!$isRegexp && !$nocase && ![regexp {[*?]} $step]} {
        set path [Child $scope $step]
        set names [expr {[Exists $stepKind $path] ? [list $path] : {}}]
    } elseif {$step eq "*"} {
        set names [Members $stepKind $scope]
    } else {
        set wanted [PatternAsRegexp $step $isRegexp $nocase]
        set names [lmap name [Members $stepKind $scope] {if {[regexp $wanted [Leaf $name]]} {set name} else continue}]
    }
    if {[llength $rest] == 0} {
        return $names
    }
    concat {*}[lmap cell $names {MatchPath $kind $cell $rest $isRegexp $nocase}]
}
