# The objects of the open project and design, and how a command finds them by name.
#
# All state stands in arrays of the namespace `db`. Each kind of object has one that maps its names to their stored
# properties. The names of cells, nets and pins are paths from the top.

namespace eval db {}

variable kinds {}
variable instance {} ;# the cell that `current_instance` has entered

# The real tool hands out objects; here they are plain names. Where a name fits several kinds, as the net and the
# pin `core/clk` do, the kind counts under which a query returned it last.
variable returnedAs
array set returnedAs {}

# Declares a kind of object and the properties that can be set on it, as patterns.
proc kind {name {settable {}}} {
    variable kinds
    dict set kinds $name $settable
    tables $name
}

proc tables {args} {
    foreach name $args {
        array set db::$name {}
    }
}

# "kind parent" -> the names in it as the keys of a dictionary, in the order of their creation
tables members

proc Exists {kind name} {
    info exists db::${kind}($name)
}

proc Parent {path} {
    string range $path 0 [string last / $path]-1
}

proc Leaf {path} {
    string range $path [string last / $path]+1 end
}

proc Child {parent leaf} {
    if {$parent eq {}} {
        return $leaf
    }
    return $parent/$leaf
}

proc IsInside {path cell} {
    expr {$cell eq {} || [string first $cell/ $path/] == 0}
}

proc IsHierarchical {kind} {
    expr {$kind in {cell net pin}}
}

proc Holder {kind name} {
    if {[IsHierarchical $kind]} {
        return "$kind [Parent $name]"
    }
    return "$kind "
}

proc Members {kind {parent {}}} {
    if {![info exists "db::members($kind $parent)"]} {
        return {}
    }
    dict keys [set "db::members($kind $parent)"]
}

proc Add {kind name {properties {}}} {
    if {[Exists $kind $name]} {
        Fail "The $kind '$name' exists already."
    }
    set db::${kind}($name) $properties
    dict set db::members([Holder $kind $name]) $name {}
    return $name
}

proc Remove {kind name} {
    unset db::${kind}($name)
    dict unset db::members([Holder $kind $name]) $name
}

proc Clear {args} {
    foreach table $args {
        array unset db::$table *
        array unset db::members "$table *"
    }
}

proc Snapshot {} {
    concat {*}[lmap table [info vars db::*] {list $table [array get $table]}]
}

# An empty snapshot leaves nothing open.
proc Restore {snapshot} {
    foreach table [info vars db::*] {
        array unset $table *
    }
    foreach {table entries} $snapshot {
        array set $table $entries
    }
    EnterInstance {}
}

proc EnterInstance {cell} {
    variable instance $cell
    variable returnedAs
    array unset returnedAs *
}

# A list of names as a command got it. A text that is no list is still some words.
proc Words {text} {
    if {[string is list $text]} {
        return $text
    }
    regexp -all -inline {\S+} $text
}

# The objects of the given kinds that a command was handed, as a list of kind, name, kind, name...
proc Objects {wanted text} {
    set found {}
    foreach name [Words $text] {
        lappend found {*}[Object $wanted $name]
    }
    if {$found eq {}} {
        Fail "At least one object is expected."
    }
    return $found
}

proc Object {wanted name} {
    variable returnedAs
    variable instance
    if {[info exists returnedAs($name)] && $returnedAs($name) in $wanted && [Exists $returnedAs($name) $name]} {
        return [list $returnedAs($name) $name]
    }
    foreach path [list [Child $instance $name] $name] {
        foreach kind $wanted {
            if {[Exists $kind $path]} {
                return [list $kind $path]
            }
        }
    }
    Fail "There is no [expr {[llength $wanted] > 4 ? "object" : [join $wanted " or "]}] '$name'."
}

proc Names {kind text} {
    lmap {- name} [Objects $kind $text] {set name}
}

proc One {kind text} {
    set names [Names $kind $text]
    if {[llength $names] > 1} {
        Fail "Only one $kind is expected, not '$text'."
    }
    lindex $names 0
}

proc AllKinds {} {
    variable kinds
    dict keys $kinds
}

# What a query answers: the names joined by blanks, in braces only where they wouldn't stay one word.
proc Result {kind names} {
    variable returnedAs
    variable parameters
    foreach name $names {
        set returnedAs($name) $kind
    }
    set limit [dict get $parameters tcl.collectionResultDisplayLimit]
    if {$limit > 0 && [llength $names] > $limit} {
        set names [lreplace $names $limit end ...]
    }
    join [lmap name $names {
        if {[regexp {[\s\\]|^[\{"]} $name]} {list $name} else {set name}
    }]
}

proc Unique {names} {
    set seen {}
    foreach name $names {
        dict set seen $name {}
    }
    dict keys $seen
}
