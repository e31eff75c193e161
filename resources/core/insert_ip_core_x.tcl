# Puts the debug core in the place of its dummy in the open Versal design, and connects it. The core's netlist and
# constraints stand beside this script. With any result but 0 the design is as it was:
#    1  the core is there already
#   -1  the design has no wrapper
#   -2  it has several
#   -3  it has neither the dummy nor the core

namespace eval zmi_insert {
    variable name        {<EntityName>}
    variable dataNets    {<DATA_NET_NAMES>}
    variable dataPins    {<DATA_RUVIR_NAMES>}
    variable triggerNets {<TRIGGER_NET_NAMES>}
    variable triggerPins {<TRIGGER_RUVIR_NAMES>}
    variable clockNets   {<CLOCK_NETS>}
    variable clockPins   {<CLOCK_PINS>}

    variable coreFiles [file dirname [file normalize [info script]]]/${name}_core_wrapper
}

proc zmi_insert::CellsOf {reference} {
    get_cells -quiet -hierarchical -filter "REF_NAME == $reference || ORIG_REF_NAME == $reference"
}

# A net that keeps the property is only reported.
proc zmi_insert::RemoveProperty {property nets} {
    variable marks
    set marked [filter -quiet $nets "$property == 1 && IS_INTERNAL == 0"]
    if {[llength $marked] == 0} {
        puts "   No $property found. Done."
        return
    }
    lappend marks $property $marked
    set_property $property 0 $marked
    set kept [filter -quiet $marked "$property == 1"]
    if {[llength $kept] == 0} {
        puts "   $property removal done."
        return
    }
    puts "!!!! ERROR : ZEMBREL IP connecting probe failed !!!!"
    puts "!!!! ERROR : unable to remove $property on following nets: $kept"
    return "ERROR: connecting probe failed: unable to remove $property : $kept"
}

proc zmi_remove_mark_debug {nets} {
    zmi_insert::RemoveProperty MARK_DEBUG $nets
}

proc zmi_remove_dont_touch {nets} {
    zmi_insert::RemoveProperty DONT_TOUCH $nets
}

proc zmi_insert::Release {nets} {
    set segments [get_nets -segments $nets]
    zmi_remove_mark_debug $segments
    zmi_remove_dont_touch $segments
}

# While the dummy is still there, a failure leaves the design as it was.
proc zmi_insert::RemoveDummy {dummy transceivers linkPins} {
    variable marks [list DONT_TOUCH [get_cells -quiet [concat $dummy $transceivers] -filter {DONT_TOUCH == 1}]]
    if {[catch {
        # These marks have kept the dummy and its nets through the synthesis.
        set_property DONT_TOUCH 0 $dummy
        set_property DONT_TOUCH 0 $transceivers
        Release [get_nets -of_objects $linkPins]
        remove_cell $dummy
    } problem]} {
        foreach {property objects} $marks {
            if {[llength $objects]} { set_property $property 1 $objects }
        }
        error $problem
    }
}

proc zmi_insert::ReplaceDummy {dummy core transceivers} {
    variable name
    variable coreFiles
    set linkPins [get_pins -of_objects $transceivers -filter {REF_PIN_NAME =~ gt_*}]
    RemoveDummy $dummy $transceivers $linkPins
    create_cell -reference ${name}_core_wrapper -black_box [list $core]
    update_design -cells [get_cells [list $core]] -from_file $coreFiles.edf

    foreach pin [get_property NAME $linkPins] {
        regexp {(gt_\w+)_(in|out)(\[\d+\])?$} $pin -> signal side index
        set partner ${signal}_[expr {$side eq "in" ? "out" : "in"}]$index
        connect_net -hier -net [get_nets -of_objects [get_pins [list $pin]]] -objects [get_pins [list $core/$partner]]
    }
}

proc zmi_insert::Connect {nets pins core} {
    if {[llength $nets] == 0} {
        puts "Nothing to handle. Done"
        return
    }
    Release $nets
    foreach net $nets pin $pins {
        connect_net -hier -net [get_nets [list $net]] -objects [get_pins [list $core/$pin]]
    }
}

proc zmi_insert::TieOff {ground core} {
    if {[llength [get_cells -quiet [list $ground]]] == 0} {
        create_cell -reference GND [list $ground]
    }
    if {[llength [get_nets -quiet [list ${ground}_net]]] == 0} {
        create_net [list ${ground}_net]
        connect_net -net [get_nets [list ${ground}_net]] -objects [get_pins [list $ground/G]]
    }
    set open [get_pins -quiet -of_objects [get_cells [list $core]] -filter {DIRECTION == IN && IS_CONNECTED == 0}]
    if {[llength $open]} {
        connect_net -hier -net [get_nets [list ${ground}_net]] -objects $open
    }
}

proc zmi_insert::Check {wrappers dummy} {
    variable name
    if {[llength $wrappers] == 0} {
        puts "The design has no cell of ${name}_wrapper."
        return -1
    }
    if {[llength $wrappers] > 1} {
        puts "The design has more than one cell of ${name}_wrapper."
        return -2
    }
    if {[llength $dummy]} {
        return 0
    }
    if {[llength [CellsOf ${name}_core_wrapper]]} {
        puts "INFO:: IP core already present. Nothing to be done."
        return 1
    }
    puts "The design has no cell of ${name}_core_dummy."
    return -3
}

proc zmi_insert::Run {} {
    foreach setting {name dataNets dataPins triggerNets triggerPins clockNets clockPins coreFiles} {
        variable $setting
    }
    current_instance
    set wrappers [CellsOf ${name}_wrapper]
    set dummy [CellsOf ${name}_core_dummy]
    set result [Check $wrappers $dummy]
    if {$result != 0} {
        return $result
    }
    foreach path [list $coreFiles.edf $coreFiles.xdc] {
        if {![file readable $path]} {
            return "ERROR: $path can't be read."
        }
    }

    set wrapper [get_property NAME $wrappers]
    set core $wrapper/i_zmi_top_core
    ReplaceDummy $dummy $core [get_cells [list $wrapper/i_zmi_top_gt]]
    puts "ZEMBERL: handling data nets"
    Connect $dataNets $dataPins $core
    puts "ZEMBERL: handling trigger nets"
    Connect $triggerNets $triggerPins $core
    puts "Connecting capture clocks..."
    Connect $clockNets $clockPins $core
    TieOff $wrapper/${name}_GND $core
    read_xdc -no_add -ref ${name}_core_wrapper [list $coreFiles.xdc]
    return 0
}

zmi_insert::Run
