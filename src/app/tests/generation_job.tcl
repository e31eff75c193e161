# From nothing to the files of a debug core, in the RTL flow. The caller sets the variables folder and vivado.
dialogs false
new_project rtl generated $folder ZP-A
source [file dirname [info script]]/link_job.tcl

select_capture_configuration
select_cu "Capture Unit 1"
set_sampling_clock_frequency 100000000
set_nr_of_data_probes 9

select_insertion
set_output_folder $folder/output
set_vivado_installation_folder $vivado
set_use_cache false
start_insertion
while {[is_running]} {after 50}
save_project
