# Sourced after a design: the design itself uses the first reference clock of the part's first quad, at 125 MHz.
# The buffer's ODIV2 output is left open.
apply {{} {
    lassign [dict get {
        xc7k325tffg900-2     {IBUFDS_GTE2 R8 R7}
        xcku095-ffvb2104-2-e {IBUFDS_GTE3 C2240 D2240}
        xcvu9p-flga2104-2-i  {IBUFDS_GTE4 C1220 D1220}
    } [get_property PART [current_project]]] buffer positive negative

    example::port IN link_refclk_p $positive
    example::port IN link_refclk_n $negative
    example::primitive $buffer link_refclk_ibuf I link_refclk_p IB link_refclk_n O link_refclk
    if {$buffer ne "IBUFDS_GTE2"} {
        set_property REFCLK_HROW_CK_SEL 2'b00 [get_cells link_refclk_ibuf]
    }
    create_clock -period 8.0 -name link_refclk [get_ports link_refclk_p]
    return
}}
