# From nothing to a design with a debug core. The caller sets the variables folder and vivado.
dialogs false
new_project netlist scripted $folder ZP-A

select_link_configuration
set_family Kintex-7
set_package ffg900
set_speed_grade -2
set_part xc7k325tffg900-2
set_connector_type SFP
set_up_transceiver_bank 115
set_up_transceiver_lanes 0001
set_down_transceiver_lane 0001
set_clock_transceiver_bank 115
set_link_clock_source clock0
set_link_clock_frequency 125000000
set_up_line_rate 6250000000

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
file mkdir $folder/output
set_output_folder $folder/output
set_vivado_installation_folder $vivado
set_instance_name zmi_top
set_use_cache false
set_implement_design false
start_insertion
while {[is_running]} {after 50}
save_project
