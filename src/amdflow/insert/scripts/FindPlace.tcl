set insert_ip 0
set tx0_pin <transmitPin>
set ip_name <instanceName>
set ip_index 0
while {!$insert_ip} {
    set ip_cell u${ip_index}_$ip_name
    if {[llength [get_cells -quiet -filter NAME==$ip_cell]] == 0} {
        set insert_ip 1
    } elseif {[get_package_pins -quiet -of_objects [get_ports -quiet ${ip_cell}_gt_TX_0_p]] eq $tx0_pin} {
        return "ERROR: cell ${ip_cell}($ip_name) already exists in design. Open the design anew."
    } else {
        incr ip_index
    }
}
