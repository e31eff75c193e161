# The logic of the example design, an echo receiver. The files beside this one put it on a part.

namespace eval example {}

proc example::module {path reference} {
    create_cell -reference $reference -black_box [list $path]
}

proc example::bits {name width} {
    if {$width == 1} {
        return [list $name]
    }
    for {set i 0} {$i < $width} {incr i} {
        lappend bits "$name\[$i\]"
    }
    return $bits
}

# A primitive, and the nets on its pins. Those that don't exist yet are created.
proc example::primitive {reference cell args} {
    create_cell -reference $reference [list $cell]
    foreach {pin net} $args {
        if {[get_nets -quiet [list $net]] eq {}} {
            create_net [list $net]
        }
        connect_net -hierarchical -net [list $net] -objects [list $cell/$pin]
    }
}

# Flip-flops that drive the nets and take the sources in turn; without any they feed themselves.
proc example::register {nets clock {sources {}}} {
    if {$sources eq {}} {
        set sources $nets
    }
    set i -1
    foreach net $nets {
        set source [lindex $sources [expr {[incr i] % [llength $sources]}]]
        primitive FDRE [regsub {(\[\d+\])?$} $net {_reg&}] Q $net C $clock D $source
    }
    return $nets
}

proc example::gate {net first second} {
    primitive LUT2 [regsub {(\[\d+\])?$} $net {_i&}] O $net I0 $first I1 $second
    return $net
}

proc example::port {direction name packagePin} {
    create_port -direction $direction [list $name]
    set_property -dict [list PACKAGE_PIN $packagePin IOSTANDARD LVCMOS18] [get_ports [list $name]]
    create_net [list $name]
    connect_net -net [list $name] -objects [get_ports [list $name]]
}

proc example::clock {name packagePin period} {
    port IN ${name}_pin $packagePin
    primitive IBUF ${name}_ibuf I ${name}_pin O ${name}_unbuffered
    primitive BUFG ${name}_bufg I ${name}_unbuffered O $name
    create_clock -period $period -name $name [get_ports ${name}_pin]
}

proc example::attribute {name nets} {
    create_property $name net
    set_property $name true [get_nets $nets]
}

proc example::open {part} {
    create_project -in_memory -part $part echo_receiver
    create_run -parent_run synth_1 impl_2
    link_design -name synth_1 -top echo_top
    clock sys_clk AD12 10.0
    clock adc_clk AE10 8.0
    port IN reset_pin AB7
    primitive IBUF reset_ibuf I reset_pin O reset
    register [bits uptime 24] sys_clk
    Converter
    Processor
    Packets
    Lane 0
    Lane 1
    port OUT led_pin AB8
    primitive OBUF led_obuf I [gate led {uptime[23]} reset] O led_pin
    Marks
}

proc example::Converter {} {
    module u_adc adc_frontend
    module u_adc/u_filter fir_filter
    set samples [register [bits u_adc/sample 12] adc_clk]
    register u_adc/sample_valid adc_clk
    set taps [register [bits u_adc/u_filter/tap 48] adc_clk $samples]
    register [bits u_adc/u_filter/sum 18] adc_clk $taps
    gate u_adc/echo_seen {u_adc/sample[11]} u_adc/sample_valid
}

proc example::Processor {} {
    module core processor
    module core/u_alu alu
    module core/u_regs register_file
    register [bits core/pc 16] sys_clk
    register [bits core/instruction 32] sys_clk
    set operands [register [bits core/u_regs/operand 32] sys_clk]
    register [bits core/u_alu/result 32] sys_clk $operands
    gate core/u_alu/zero {core/u_alu/result[0]} {core/u_alu/result[1]}
}

proc example::Packets {} {
    module u_core packet_engine
    module u_core/u_ctrl packet_control
    module u_core/u_fifo packet_fifo
    module u_core/u_fifo/u_ram fifo_ram
    register [bits u_core/tx_data 32] sys_clk
    register {u_core/tx_valid u_core/tx_ready u_core/tx_last} sys_clk
    register [bits u_core/u_ctrl/state 4] sys_clk
    register [lreplace [bits u_core/u_ctrl/flags 8] 3 3] sys_clk ;# bit 3 was optimised away
    register [bits u_core/u_fifo/wr_ptr 10] adc_clk
    register [bits u_core/u_fifo/rd_ptr 10] sys_clk
    register [bits u_core/u_fifo/u_ram/dout 32] sys_clk
    gate u_core/u_fifo/full {u_core/u_fifo/wr_ptr[9]} {u_core/u_fifo/rd_ptr[9]} ;# hangs on both clocks
    create_net u_core/spare ;# has no driver
}

proc example::Lane {number} {
    set lane "gen\[$number\].u_lane"
    module $lane lane
    register [bits $lane/q 8] sys_clk
    register [bits $lane/crc 32] sys_clk
    register [bits $lane/history 64] sys_clk
    gate $lane/locked "$lane/q\[0\]" "$lane/q\[7\]"
}

proc example::Marks {} {
    set_property -dict {MARK_DEBUG true DONT_TOUCH true} [get_nets {u_core/u_ctrl/state[*] u_core/tx_valid}]
    set_property MARK_DEBUG true [get_nets {u_adc/sample[*]}]
    attribute ZEM.CU1.CLK sys_clk
    attribute ZEM.CU1.DG0.RUVIR {u_core/u_ctrl/state[*] u_core/tx_valid u_core/tx_last}
    attribute ZEM.CU1.DG1.RUVIR {gen[0].u_lane/q[*]}
    attribute ZEM.RUVIR {u_adc/sample_valid u_adc/echo_seen u_core/tx_ready}
}
