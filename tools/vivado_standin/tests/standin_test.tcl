# The stand-in's own rules: where it has to be as strict as the real tool, and where as lenient.

set home [file dirname [file dirname [file normalize [info script]]]]
if {[info commands get_nets] eq {}} {
    exec $home/vivado -mode batch -notrace -source [info script] >@ stdout 2>@ stderr
    exit 0
}

set failures 0

# Each script runs on what those before it have left. "ERROR:" stands for any error of the tool.
proc check {table} {
    foreach {script wanted} $table {
        if {[catch {uplevel #0 $script} result]} {
            set result [expr {[string match "ERROR: *" $result] ? "ERROR:" : "Tcl error: $result"}]
        }
        if {$result ne $wanted} {
            puts "FAIL $script\n  gave   $result\n  wanted $wanted"
            incr ::failures
        }
    }
}

check {
    {get_nets} ERROR:
    {get_designs} {}
    {source -notrace no_such_file.tcl} ERROR:
    {source -notrace $home/example/design.tcl} {}
    {lindex [get_nets -hierarchical] 500} ...
    {set_param tcl.collectionResultDisplayLimit 0; expr {"..." in [get_nets -hierarchical]}} 0
    {get_nets -no_such_option} ERROR:
    {get_property NAME [get_nets no_such_net]} ERROR:
    {set_property NO_SUCH_PROPERTY 1 [get_nets reset]} ERROR:
}

# Queries
check {
    {get_nets gen[0].u_lane/q[3]} {gen[0].u_lane/q[3]}
    {get_nets {*/q[3]}} {gen[0].u_lane/q[3] gen[1].u_lane/q[3]}
    {get_nets */state*} {}
    {get_nets -hier {state[?]} -filter {NAME !~ *[0] && (MARK_DEBUG == true || KEEP)}}
        {u_core/u_ctrl/state[1] u_core/u_ctrl/state[2] u_core/u_ctrl/state[3]}
    {get_cells -filter {!IS_PRIMITIVE} *core} {core u_core}
    {get_nets -hier -regexp -nocase -filter {NAME =~ ".*/TX_(VALID|LAST)"}} {u_core/tx_valid u_core/tx_last}
    {get_nets -filter {NAME == "[exit 3]"}} {}
    {get_nets -filter {TYPE ==}} ERROR:
    {current_instance u_core; get_nets -filter {TYPE =~ *CLOCK*}} {u_core/sys_clk u_core/adc_clk}
    {current_instance; lsort [get_nets -segments u_core/u_fifo/adc_clk]}
        {adc_clk u_adc/adc_clk u_adc/u_filter/adc_clk u_core/adc_clk u_core/u_fifo/adc_clk}
    {get_nets -top_net u_core/u_fifo/adc_clk} adc_clk
    {get_property DRIVER_COUNT [get_nets {u_core/spare u_core/sys_clk}]} {0 1}
    {list [get_property CLASS [get_pins core/sys_clk]] [get_property CLASS [get_nets core/sys_clk]]} {pin net}
    {get_clocks -of_objects [all_fanin -flat -startpoints_only [get_nets u_core/u_fifo/full]]} {adc_clk sys_clk}
    {get_ports -of_objects [get_package_pins AD12]} sys_clk_pin
    {llength [lsort -unique [get_sites -of_objects [get_package_pins {A1 A2}]]]} 2
}

# Changes
check {
    {create_cell -reference LUT2 core/u_alu/lut} core/u_alu/lut
    {create_cell -reference LUT2 core/u_alu/lut} ERROR:
    {connect_net -net u_core/tx_last -objects core/u_alu/lut/I0} ERROR:
    {connect_net -hier -net u_core/tx_valid -objects core/u_alu/lut/I0} ERROR:
    {connect_net -hier -net u_core/tx_last -objects core/u_alu/lut/O} ERROR:
    {connect_net -hier -net u_core/tx_last -objects {}} ERROR:
    {connect_net -hier -net u_core/tx_last -object core/u_alu/lut/I0} {}
    {connect_net -hier -net reset -objects core/u_alu/lut/I0} ERROR:
    {get_pins -leaf -of_objects [get_nets core/u_alu/tx_last] -filter {DIRECTION == OUT}} u_core/tx_last_reg/Q
    {set_property PACKAGE_PIN AD12 [get_ports led_pin]} ERROR:
}

# A netlist that was written comes back whole, and its outputs drive.
close [file tempfile netlist standin.edf]
check {
    {write_edif $netlist} ERROR:
    {write_edif -force $netlist; set before [lsort [get_nets -hier]]; llength {}} 0
    {create_cell -reference copy -black_box u0; update_design -cells u0 -from_file $netlist} {}
    {update_design -cells u0 -from_file $netlist} ERROR:
    {expr {[string map {u0/ {}} [lsort [get_nets -hier -filter {NAME =~ u0/*}]]] eq [string map {u0/ {}} $before]}} 1
    {get_property DONT_TOUCH [get_nets u0/u_core/tx_valid]} 1
    {connect_net -net reset -objects [get_nets u0/led_pin]} ERROR:
    {connect_net -net reset -objects [get_nets u0/reset_pin]; get_property DRIVER_COUNT [get_nets u0/reset_pin]} 1
}
file delete $netlist

proc states {args} {
    reset_run impl_1
    launch_runs impl_1 {*}$args
    lmap - {1 2 3 4 5 6} {get_property STATUS [get_runs impl_1]}
}
check {
    {lrange [states] 1 2} {{Running route_design...} {route_design Complete!}}
    {launch_runs impl_1} ERROR:
    {lindex [states -to_step write_bitstream -jobs 2] end} {write_bitstream Complete!}
    {set standin::implementationEnd never; lindex [states] end} {Running route_design...}
    {standin::before {get_nets reset} {error "ERROR: on request"}; get_nets led} led
    {get_nets reset} ERROR:
}

exit $failures
