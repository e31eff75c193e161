# The example design on the Versal part of the test database, with the debug core's wrapper and the dummy in it.
# The variable `wrapper`, set beforehand, tells for which link the wrapper was generated.
source -notrace [file join [file dirname [info script]] logic.tcl]
example::open xcvm1802-vsva2197-2MP-e-S

proc example::Wrapper {name lanes txBits rxBits} {
    module u_debug ${name}_wrapper
    module u_debug/i_zmi_top_gt ${name}_gt_wrapper
    module u_debug/i_zmi_top_dummy ${name}_core_dummy

    foreach leg {p n} {
        SerialPort IN ${name}_gt_RefClk_$leg gtrefclk${leg}_in
        SerialPort IN ${name}_gt_RX_$leg gtrx${leg}_in
        for {set lane 0} {$lane < $lanes} {incr lane} {
            SerialPort OUT ${name}_gt_TX_${lane}_$leg "gttx${leg}_out\[$lane\]"
        }
    }
    foreach signal {tx_clk rx_clk ready} {
        Link i_zmi_top_gt i_zmi_top_dummy gt_$signal {{}}
    }
    Link i_zmi_top_gt i_zmi_top_dummy gt_rx_data [bits {} $rxBits]
    Link i_zmi_top_dummy i_zmi_top_gt gt_tx_data [bits {} [expr {$lanes * $txBits}]]
    Link i_zmi_top_dummy i_zmi_top_gt gt_txdiffctrl [bits {} [expr {$lanes * 5}]]
    set_property DONT_TOUCH true [get_cells u_debug/i_zmi_top_*]
}

proc example::SerialPort {direction port pin} {
    create_port -direction $direction $port
    create_pin -direction $direction [list u_debug/i_zmi_top_gt/$pin]
    create_net $port
    connect_net -net $port -objects [get_ports $port]
    connect_net -hierarchical -net $port -objects [list u_debug/i_zmi_top_gt/$pin]
}

proc example::Link {from to signal indices} {
    foreach index $indices {
        set net u_debug/$signal$index
        set output u_debug/$from/${signal}_out$index
        set input u_debug/$to/${signal}_in$index
        primitive LUT1 u_debug/$from/${signal}_driver$index O $output
        create_pin -direction OUT $output
        create_pin -direction IN $input
        create_net $net
        connect_net -net [get_nets $output] -objects [get_pins $output]
        connect_net -net $net -objects "$output $input"
        set_property -dict {DONT_TOUCH true MARK_DEBUG true} [get_nets $net]
    }
}

apply {{} {
    set link [dict merge {name zmi_top lanes 1 txBits 32 rxBits 32} [expr {[info exists ::wrapper] ? $::wrapper : {}}]]
    dict with link {
        example::Wrapper $name $lanes $txBits $rxBits
    }
}}
