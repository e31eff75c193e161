# A small subset of EDIF: modules with single-bit ports, their instances and nets. Primitives aren't declared.

variable edifDirections {IN INPUT OUT OUTPUT INOUT INOUT}

design_command write_edif {-force} {path} {
    if {[file extension $path] eq {}} {
        append path .edf
    }
    WriteFile $path [DesignAsEdif] $opt(force)
}

proc DesignAsEdif {} {
    set top [Stored design [lindex [Members design] 0] TOP]
    set modules {}
    DefineModule {} $top modules
    set text "(edif $top\n  (edifversion 2 0 0)\n  (library work\n"
    dict for {name body} $modules {
        append text "    (cell $name\n      (view netlist\n$body      ))\n"
    }
    append text "  )\n  (design $top\n    (cellref $top (libraryref work))))"
}

proc EdifId {name} {
    regsub -all {[^A-Za-z0-9_]} $name _
}

proc EdifString {text} {
    return "\"[string map {% %37% \" %34% ( %40% ) %41% \{ %123% \} %125% \\ %92%} $text]\""
}

proc FromEdifString {text} {
    string map {%37% % %34% \" %40% ( %41% ) %123% \{ %125% \} %92% \\} $text
}

proc EdifName {name} {
    set id [EdifId $name]
    if {$id eq $name} {
        return $name
    }
    return "(rename $id [EdifString $name])"
}

# Adds the module of a cell behind those that it uses, and returns its name. Cells of one reference that differ
# inside get modules of their own.
proc DefineModule {cell reference modulesName} {
    upvar 1 $modulesName modules
    variable edifDirections
    set body "        (interface\n"
    set kind [expr {$cell eq {} ? "port" : "pin"}]
    foreach port [Members $kind $cell] {
        set direction [dict get $edifDirections [Stored $kind $port DIRECTION]]
        append body "          (port [EdifName [Leaf $port]] (direction $direction))\n"
    }
    append body "        )\n        (contents\n"
    foreach child [Members cell $cell] {
        set used [Stored cell $child REF_NAME]
        if {![IsSet cell $child IS_PRIMITIVE]} {
            set used [DefineModule $child $used modules]
        }
        append body "          (instance [EdifName [Leaf $child]] (viewref netlist (cellref $used))" \
            [EdifProperties cell $child] ")\n"
    }
    foreach net [Members net $cell] {
        append body "          (net [EdifName [Leaf $net]] (joined[EdifJoints $net])[EdifProperties net $net])\n"
    }
    append body "        )\n"

    set name $reference
    for {set number 1} {[dict exists $modules $name] && [dict get $modules $name] ne $body} {incr number} {
        set name ${reference}__$number
    }
    dict set modules $name $body
    return $name
}

proc EdifJoints {net} {
    set text {}
    foreach end [concat [Ends port $net] [Ends inner $net]] {
        append text " (portref [EdifId [Leaf $end]])"
    }
    foreach pin [Ends outer $net] {
        append text " (portref [EdifId [Leaf $pin]] (instanceref [EdifId [Leaf [Parent $pin]]]))"
    }
    return $text
}

proc EdifProperties {kind name} {
    set text {}
    dict for {key value} [dict remove [set db::${kind}($name)] REF_NAME IS_PRIMITIVE PRIMITIVE_GROUP] {
        append text " (property [EdifName $key] (string [EdifString $value]))"
    }
    return $text
}

design_command update_design {-cells= -from_file=} {} {
    lassign [ReadEdif [Required from_file]] top modules
    foreach cell [Names cell [Required cells]] {
        if {![IsSet cell $cell IS_BLACKBOX]} {
            Fail "The cell '$cell' is no black box."
        }
        FillCell $cell $top $modules
    }
}

# Returns the name of the top, and each module as its ports and its contents.
proc ReadEdif {path} {
    set tree [string map {( " \{" ) "\} "} [ReadFile $path]]
    if {[catch {
        set edif [lindex $tree 0]
        set top [lindex [Clause [Clause $edif design] cellref] 1]
        set modules {}
        foreach module [Clauses [Clause $edif library] cell] {
            set view [Clause $module view]
            dict set modules [lindex $module 1] [list [Clauses [Clause $view interface] port] [Clause $view contents]]
        }
        dict get $modules $top
    }]} {
        Fail "'$path' is no netlist."
    }
    list $top $modules
}

proc Clauses {list keyword} {
    lsearch -all -inline -exact -index 0 $list $keyword
}

proc Clause {list keyword} {
    lindex [Clauses $list $keyword] 0
}

# The identifier and the name that a clause declares.
proc Declared {clause} {
    set name [lindex $clause 1]
    if {[llength $name] == 1} {
        return [list $name $name]
    }
    list [lindex $name 1] [FromEdifString [lindex $name 2]]
}

# Builds a module in a cell, or as the top. Returns its pins or ports by their identifiers.
proc FillCell {cell module modules} {
    variable edifDirections
    lassign [dict get $modules $module] ports contents
    lassign [expr {$cell eq {} ? "port port" : "pin inner"}] kind side
    set own {}
    foreach port $ports {
        lassign [Declared $port] id name
        dict set own $id [Child $cell $name]
        if {![Exists $kind [Child $cell $name]]} {
            set direction [dict get [lreverse $edifDirections] [lindex [Clause $port direction] 1]]
            Add $kind [Child $cell $name] [list DIRECTION $direction]
        }
    }
    foreach instance [Clauses $contents instance] {
        lassign [Declared $instance] id name
        set pins($id) [AddInstance [Child $cell $name] $instance $modules]
    }
    foreach clause [Clauses $contents net] {
        set net [Add net [Child $cell [lindex [Declared $clause] 1]]]
        ReadEdifProperties net $net $clause
        foreach joint [Clauses [Clause $clause joined] portref] {
            lassign $joint - id owner
            if {$owner eq {}} {
                Attach $side [dict get $own $id] $net
            } else {
                Attach outer [dict get $pins([lindex $owner 1]) $id] $net
            }
        }
    }
    return $own
}

proc AddInstance {cell clause modules} {
    set module [lindex [Clause [Clause $clause viewref] cellref] 1]
    if {[dict exists $modules $module]} {
        AddModule $cell [regsub {__\d+$} $module {}]
        set pins [FillCell $cell $module $modules]
    } else {
        AddPrimitive $cell $module
        set pins [concat {*}[lmap pin [Members pin $cell] {list [Leaf $pin] $pin}]]
    }
    ReadEdifProperties cell $cell $clause
    return $pins
}

proc ReadEdifProperties {kind name clause} {
    foreach property [Clauses $clause property] {
        Store $kind $name [lindex [Declared $property] 1] [FromEdifString [lindex $property 2 1]]
    }
}
