# Questions to the stand-in about a design that has the example project's core in the given cell.

# The probes and clocks that aren't on their pins, open inputs, nets with two drivers, and marks that are left.
proc faults_of {core} {
    current_instance -quiet
    interp alias {} bits {} example::bits
    set nets [concat sys_clk adc_clk \
        [bits u_core/u_ctrl/state 4] u_core/tx_valid [bits u_core/tx_data 32] \
        [bits core/pc 16] [bits {gen[0].u_lane/q} 8] \
        [bits u_adc/sample 12] u_adc/sample_valid u_adc/echo_seen]
    set pins [concat cu0_Clk cu1_Clk \
        [bits cu0_dg0_Trig 16] [bits cu0_dg0_Data 21] \
        [bits cu0_dg1_Trig 16] [bits cu0_dg1_Data 8] \
        [bits cu1_dg0_Trig 14]]
    foreach net $nets pin $pins {
        if {$net ni [get_nets -segments -of_objects [get_pins [list $core/$pin]]]} {
            lappend faults $pin
        }
    }
    lappend faults {*}[get_pins -quiet $core/* -filter {DIRECTION == IN && !IS_CONNECTED}]
    lappend faults {*}[get_nets -quiet -hierarchical -filter {DRIVER_COUNT > 1}]
    lappend faults {*}[get_nets -quiet $nets -filter {MARK_DEBUG == 1}]
}

# Each new port as PORT=PACKAGE_PIN-CORE_PIN; ">" in place of "-" where a buffer stands between them.
proc ports_of {core} {
    join [lmap port [lsort [get_ports ${core}_*]] {
        set nets [get_nets -of_objects [get_ports $port]]
        set buffer [get_cells -quiet -of_objects $nets -filter {REF_NAME =~ ?BUF}]
        if {$buffer ne {}} {
            set nets [get_nets -of_objects $buffer]
        }
        set pin [get_pins -of_objects $nets -filter "NAME =~ $core/*"]
        set ball [get_property PACKAGE_PIN [get_ports $port]]
        string map [list ${core}_ {} $core/ {}] $port=$ball[expr {$buffer eq {} ? "-" : ">"}]$pin
    }]
}
