# In place of placed.tcl: the core lacks the ECO identification register.
source -notrace [file join [file dirname [info script]] debug_core.tcl]
example::debug_core u0_zmi_top Y2 0
place_design
