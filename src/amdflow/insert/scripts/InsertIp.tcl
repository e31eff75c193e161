
proc zmi_create {kind names args} {
    create_$kind {*}$args {*}$names
    foreach name $names { lappend ::zmi_created $kind $name }
}
current_instance

#
# Insert Zembrel IP
#

puts "Inserting Zembrel IP..."
set zmi_run <runFolder>
set zmi_created {}
set zmi_old_nets {}
set zmi_marks {}

<FindPlace>
zmi_create cell $ip_cell -reference ${ip_cell}_wrapper -black_box
update_design -cells $ip_cell -from_file <netlist>
# By this an ECO tells the project's cores apart.
catch {create_property -type string ZMI_UUID cell}
catch {set_property ZMI_UUID <uuid> [get_cells [list $ip_cell]]}
puts "Zembrel IP insertion done."
return $ip_index
