# The outline of a debug core with the probes of example.vpf, connected as the insertion does it.

# The first transmitter goes to the package pin. Pins that no probe takes are grounded.
proc example::debug_core {core packagePin {withEcoRegister 1}} {
    module $core zmi_top_wrapper
    port OUT ${core}_gt_TX_0_p $packagePin
    primitive GND ${core}_GND G ${core}_GND_net
    ProbeInputs $core cu0_dg0 16 21 [bits u_core/u_ctrl/state 4] u_core/tx_valid [bits u_core/tx_data 32]
    ProbeInputs $core cu0_dg1 16 21 [bits core/pc 16] [bits {gen[0].u_lane/q} 8]
    ProbeInputs $core cu1_dg0 14 0 [bits u_adc/sample 12] u_adc/sample_valid u_adc/echo_seen

    # Other nets on the first two trigger inputs need a new placement.
    foreach name {rising falling} {
        gate $core/$name "$core/cu0_dg0_Trig\[0\]" "$core/cu0_dg0_Trig\[1\]"
    }
    standin::ShareSlot SLICE_X[llength [get_bels -quiet]]Y0/A $core/rising_i $core/falling_i

    module $core/i_registers zmi_registers
    if {$withEcoRegister} {
        standin::AddRegister $core/i_registers/reg_eco_id 15
    }
}

proc example::ProbeInputs {core group triggerWidth dataWidth args} {
    set pins [concat [bits $core/${group}_Trig $triggerWidth] \
        [expr {$dataWidth ? [bits $core/${group}_Data $dataWidth] : {}}]]
    foreach pin $pins net [concat {*}$args] {
        if {$net eq {}} {
            set net ${core}_GND_net
        }
        create_pin -direction IN [list $pin]
        create_net [list $pin]
        standin::Attach inner $pin $pin
        set_property -dict {MARK_DEBUG 0 DONT_TOUCH 0} [get_nets -segments [list $net]]
        connect_net -hierarchical -net [list $net] -objects [list $pin]
    }
}
