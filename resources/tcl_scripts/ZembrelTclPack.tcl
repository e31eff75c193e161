# The procedures of the console. Nearly all select a context and then set, get or execute one thing in it, so
# they are written as tables. A new one also needs a line in ZembrelTclHelpText.txt.

set myLocation [file normalize [info script]]
set file_path [file dirname $myLocation]

namespace eval ::zembrel_pack {

# What the definitions that follow belong to.
proc context {path} {
    variable context $path
}

proc define {name parameters body} {
    variable context
    proc ::$name $parameters "[list set_property context $context]\n$body"
}

# The text that hands these parameters on, in their order.
proc values {parameters} {
    return [join [lmap parameter $parameters {format {$%s} [lindex $parameter 0]}]]
}

# A dash stands for no such procedure.
proc property {property getter {setter -} args} {
    if {$getter ne "-"} {
        define $getter {} "get_property $property"
    }
    if {$setter ne "-"} {
        define $setter $args "set_property $property [values $args]"
    }
}

proc action {action name args} {
    define $name $args "execute $action [values $args]"
}

# ---- The program and the project

# The current folder follows the project. A script that isn't there counts from where the program was started.
namespace eval ::zembrel_start {variable folder [pwd]}
rename ::source ::zembrel_start::source
proc ::source {args} {
    set file [lindex $args end]
    set from_start [file join $::zembrel_start::folder $file]
    if {![file exists $file] && [file isfile $from_start]} {
        lset args end $from_start
    }
    tailcall ::zembrel_start::source {*}$args
}

proc ::dialogs {onoff} {set_property show_dialogs $onoff}
proc ::show_gui {} {set_property show_gui true}
proc ::hide_gui {} {set_property show_gui false}
proc ::is_link_up {} {execute ip_link_up}

context project
property changed project_changed
action close close_project
action new   new_project type name folder platform
action open  open_project path
define save_project {{filename -1}} {
    if {$filename eq "-1"} {execute save} else {execute save_as $filename}
}

context ruvir
property is_connected is_ruvir_connected
action connect    connect_ruvir {serial_nr {}}
action disconnect disconnect_ruvir

# ---- Core insertion

context core_insertion.link_configuration
action select select_link_configuration
property family                 get_family                 set_family family
property package                get_package                set_package pckg
property speed_grade            get_speed_grade            set_speed_grade sg
property part                   get_part                   set_part part
property connector_type         -                          set_connector_type connector
property up_transceiver_bank    get_up_transceiver_bank    set_up_transceiver_bank bank
property up_transceiver_lanes   get_up_transceiver_lanes   set_up_transceiver_lanes lanes
property up_line_rate           get_up_line_rate           set_up_line_rate rate
property up_link_rate           get_up_link_rate
property down_transceiver_lane  get_down_transceiver_lane  set_down_transceiver_lane lane
property down_equalization      get_down_equalization      set_down_equalization equalization
property down_i2c_io_standard   get_i2c_io_standard        set_i2c_io_standard scl_standard sda_standard
property down_i2c_pins          -                          set_i2c_pins scl_pin sda_pin
property clock_transceiver_bank get_clock_transceiver_bank set_clock_transceiver_bank bank
property clock_frequency        get_link_clock_frequency   set_link_clock_frequency FreqHz
property clock_pll_type         get_pll_type               set_pll_type plltype
property vcc_gxb                get_vcc_gxb                set_vcc_gxb voltage
define set_link_clock_source clocksource {
    set input [lsearch -exact -nocase {clock0 clock1} $clocksource]
    if {$input < 0} {error "Clock source $clocksource is invalid!"}
    set_property clock_input [lindex {01 10} $input]
}

context core_insertion.capture_configuration
action select select_capture_configuration
property ip_type get_ip_type set_ip_type ip_type

context core_insertion.capture_configuration.capture_units
property cross_triggering         get_cross_triggering         set_cross_triggering enable
property cross_triggering_counter get_cross_triggering_counter set_cross_triggering_counter frequency

context core_insertion.capture_configuration.capture_unit
action add    add_cu cu_name
action remove remove_cu cu_name
action select select_cu cu_name
property all_names get_all_cu_names
property name      get_cu_name
foreach {name parameter} {
    fifo_depth                  fifo_depth
    nr_of_data_groups           DataGroupsNr
    nr_of_data_only_probes      NrProbes
    nr_of_data_probes           nrprobes
    nr_of_trigger_probes        nrprobes
    nr_of_pipes                 nrpipes
    data_input_resync           resync
    sampling_clock              sampling_clock
    sampling_clock_frequency    frequency
    extended_sampling_frequency enable
    link_bandwith_optimization  enable
    storage_qualification       storage_qualification
    event_counter_width         width
    trigger_unit_type           trigger_unit_type
} {
    property $name get_$name set_$name $parameter
}

context core_insertion.capture_configuration.data_group
action add    add_data_group data_group_name
action remove remove_data_group data_group_name
action select select_data_group data_group_name
property all_names get_all_data_group_names
property name      get_data_group_name set_data_group_name data_group_name

context core_insertion.capture_configuration.data_group.probes
action add    add_ruvir ruvir_name
action remove remove_ruvir ruvir_name
action select select_ruvir ruvir_name
property all_names get_all_ruvir_names
property name      get_ruvir_name
property trigger   get_is_ruvir_trigger set_ruvir_as_trigger enable

context core_insertion.capture_configuration.data_group.cells
action get_top   get_top
action get_cells get_cells {cell_name {}}
define get_nets args {execute get_nets {*}$args}

context core_insertion.generate_wrapper
action select select_generate_wrapper
action start  generate_wrapper
property instance_name get_wrapper_instance_name set_wrapper_instance_name instance_name
property output_folder get_wrapper_output_folder set_wrapper_output_folder output_folder

context core_insertion.run_insertion
action select select_insertion
action start  start_insertion
action stop   stop_insertion
property running is_running
property status  get_status
foreach {name parameter} {
    generate_bitstream          enable
    implement_design            enable
    implementation_name         implementation_name
    instance_name               instance_name
    output_folder               output_folder
    vivado_installation_folder  vivado_installation_folder
    quartus_installation_folder quartus_installation_folder
    use_cache                   enable
} {
    property $name get_$name set_$name $parameter
}

# ---- Design debugging

context design_debugging
action select select_design_debugging

variable unit design_debugging.capture_unit
context $unit
action select select_debugging_cu cu_name
property name get_debugging_cu_name

context $unit.data_group
action select select_debugging_data_group data_group_name
property name get_debugging_data_group_name

context $unit.data_group.edit_probes
action make_bus                 make_ruvir_bus ruvir_offset bus_width bus_name
action split_bus                split_ruvir_bus ruvir_offset
action rename                   rename_ruvir ruvir_or_bus_offset newname
action restore                  restore_ruvir ruvir_or_bus_offset
action rename_probes            rename_probes rename_file
action rename_data_group_probes rename_data_group_probes cu_name dg_name rename_file
action get_probes               get_probes cu_name dg_name

context $unit.capture_control
action single start_single_capture
action start  start_capture
action stop   stop_capture

context $unit.capture_control.data
foreach name {number_of_captures transfer_mode samples_per_capture} {
    property $name get_$name set_$name $name
}

context $unit.capture_control.trigger
foreach name {
    trigger_position trigger_counter_enable trigger_counter_value
    qualification_counter_enable qualification_counter_value
} {
    property $name get_$name set_$name $name
}

context $unit.capture_control.status
property capture         get_stored_captures
property capture_samples get_stored_samples
property status          get_capture_status

context $unit.capture_control.auto_export
property enable              get_auto_export               set_auto_export enable
property disable_wave_viewer get_disable_wave_viewer       set_disable_wave_viewer disable
property file_format         get_auto_export_file_format   set_auto_export_file_format file_format
property file_name           get_auto_export_file_name     set_auto_export_file_name file_name
property output_folder       get_auto_export_output_folder set_auto_export_output_folder output_folder_name
property radix               get_auto_export_radix         set_auto_export_radix radix

foreach tab {trigger qualification} {
    context $unit.$tab
    action select select_$tab
    property selected is_${tab}_selected
    property selected get_${tab}_selected_tab_property

    foreach gate {and or} {
        set name ${tab}_$gate
        context $unit.$tab.$gate.signal
        action add    add_${name}_signal signal_name
        action select select_${name}_signal signal_name
        # The command removes what is selected.
        define remove_${name}_signal signal_name {
            if {$signal_name ne ""} {execute select $signal_name}
            execute remove
        }
        property name      get_selected_signal_name_${name}_equation
        property enable    get_${name}_equation_enable set_${name}_equation enable
        property operation get_${name}_operation       set_${name}_operation operation value1 {value2 {}}
        property radix     get_${name}_radix           set_${name}_radix radix
        if {$tab eq "trigger"} {
            property enable - set_${name}_equation_enable enable
        }
    }

    context $unit.$tab.output
    foreach name {and_invert or_invert combine combine_invert} {
        property $name get_${tab}_${name}_enable set_${tab}_$name enable
    }
}

context $unit.trigger.output
property qualification get_use_qualification_for_trigger set_use_qualification_for_trigger enable

context $unit.wave_viewer.export_waves
action export export_wave
property samples       get_exportwave_samples      set_exportwave_samples sampletype
property range         get_exportwave_range        set_exportwave_range waverange
property output_folder get_exportwave_outputfolder set_exportwave_outputfolder folder
property file_name     get_exportwave_filename     set_exportwave_filename filename
property file_format   get_exportwave_format       set_exportwave_format waveformat
property radix         get_exportwave_radix        set_exportwave_radix waveradix

}
namespace delete ::zembrel_pack

source $file_path/ZembrelTclPackHelp.tcl
