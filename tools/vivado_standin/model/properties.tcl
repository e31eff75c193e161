# Properties: stored with an object, or computed from the model. Their names know no case.

tables userProperties ;# kind -> the names that `create_property` has added

# Defines a property that is computed from `$name`.
proc computed {kind key body} {
    variable computers
    set computers($kind,$key) [list apply [list name $body ::standin]]
}

proc Property {kind name key} {
    variable computers
    if {$key eq "NAME"} {
        return $name
    }
    if {[info exists computers($kind,$key)]} {
        return [{*}$computers($kind,$key) $name]
    }
    if {$key eq "CLASS"} {
        return $kind
    }
    Stored $kind $name $key
}

proc Stored {kind name key} {
    set properties [set db::${kind}($name)]
    if {[dict exists $properties $key]} {
        return [dict get $properties $key]
    }
    return
}

proc Store {kind name key value} {
    dict set db::${kind}($name) $key $value
}

proc IsBoolean {key} {
    regexp {^(IS_.*|USED_IN_.*|MARK_DEBUG|DONT_TOUCH|KEEP|ASYNC_REG|GENERATE_SYNTH_CHECKPOINT)$} $key
}

proc IsSet {kind name key} {
    string is true -strict [Property $kind $name $key]
}

proc SettableKeys {kind} {
    variable kinds
    concat [dict get $kinds $kind] {*}[dict values [array get db::userProperties $kind]]
}

proc MatchesAny {patterns text} {
    foreach pattern $patterns {
        if {[string match -nocase $pattern $text]} {
            return 1
        }
    }
    return 0
}

# Defines what else has to be checked or done before a property of that kind is set.
proc on_setting {kind body} {
    variable setters
    set setters($kind) [list {name key value} $body ::standin]
}

proc SetProperty {kind name key value} {
    variable setters
    set key [string toupper $key]
    if {![MatchesAny [SettableKeys $kind] $key]} {
        Fail "The $kind '$name' has no property '$key' that can be set."
    }
    if {[IsBoolean $key]} {
        if {![string is boolean $value]} {
            Fail "'$value' is no value for '$key'."
        }
        set value [string is true -strict $value]
    }
    if {[info exists setters($kind)]} {
        apply $setters($kind) $name $key $value
    }
    Store $kind $name $key $value
}

command get_property {} {key objects} {
    set values [lmap {kind name} [Objects [AllKinds] $objects] {Property $kind $name [string toupper $key]}]
    if {[llength $values] == 1} {
        return [lindex $values 0]
    }
    return $values
}

command set_property {-dict= -name= -value= -objects=} {args} {
    if {[info exists opt(name)]} {
        set args [list $opt(name) [Required value] {*}$args]
    }
    if {[info exists opt(objects)]} {
        lappend args $opt(objects)
    }
    set settings [Option dict [lrange $args 0 1]]
    if {[llength $args] != ([info exists opt(dict)] ? 1 : 3) || [llength $settings] % 2} {
        Fail "'set_property' takes a name, a value and objects."
    }
    foreach {kind name} [Objects [AllKinds] [lindex $args end]] {
        foreach {key value} $settings {
            SetProperty $kind $name $key $value
        }
    }
}

command create_property {-type=} {key kind} {
    lappend db::userProperties($kind) [string toupper $key]
    return $key
}

command list_property {-class= -regexp} {args} {
    variable computers
    if {[info exists opt(class)]} {
        set kind $opt(class)
        if {$kind ni [AllKinds]} {
            Fail "There is no class '$kind'."
        }
        set keys [SettableKeys $kind]
    } else {
        lassign [Objects [AllKinds] [lindex $args 0]] kind name
        set keys [dict keys [set db::${kind}($name)]]
        set args [lrange $args 1 end]
    }
    lappend keys CLASS NAME {*}[lmap key [array names computers $kind,*] {lindex [split $key ,] 1}]
    if {[llength $args]} {
        set keys [lsearch -all -inline -regexp $keys [PatternAsRegexp [lindex $args 0] $opt(regexp) 0]]
    }
    lsort -unique $keys
}
