# The example design, synthesised for a Kintex-7.
source -notrace [file join [file dirname [info script]] logic.tcl]
example::open xc7k325tffg900-2
