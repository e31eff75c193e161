# Sourced after design.tcl: the debug core of example.vpf is in the design, which is placed and routed.
source -notrace [file join [file dirname [info script]] debug_core.tcl]
example::debug_core u0_zmi_top Y2
place_design
