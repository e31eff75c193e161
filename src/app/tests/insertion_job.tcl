# From nothing to an implemented design with a debug core. The caller sets the variables folder and vivado.
dialogs false
file mkdir $folder/output
new_project netlist scripted $folder ZP-A
source [file dirname [info script]]/link_job.tcl

proc fill {unit clock frequency probes} {
    select_cu $unit
    set_sampling_clock $clock
    set_sampling_clock_frequency $frequency
    set_fifo_depth 2048
    select_data_group [lindex [get_all_data_group_names] 0]
    foreach probe $probes {
        add_ruvir $probe
        select_ruvir $probe
        set_ruvir_as_trigger true
    }
}
select_capture_configuration
fill "Capture Unit 1" sys_clk 100000000 {u_core/tx_valid core/pc[15..0]}
add_cu Converter
fill Converter adc_clk 125000000 {u_adc/sample[11..0]}

select_insertion
set_output_folder $folder/output
set_vivado_installation_folder $vivado
set_instance_name zmi_top
set_use_cache false
set_implement_design true
set cells [get_cells]
start_insertion
while {[is_running]} {after 50}
if {![regexp {\mu\d+_zmi_top\M} [get_cells] core] || $core in $cells} {
    error "The debug core isn't in the design. The log tells why."
}
save_project
