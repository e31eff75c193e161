# In place of placed.tcl: the core of example.vpf is the second. The first has the same name, and another quad.
source -notrace [file join [file dirname [info script]] debug_core.tcl]
example::debug_core u0_zmi_top P2
example::debug_core u1_zmi_top Y2
place_design
