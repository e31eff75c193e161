# The example design on the UltraScale part of the test database.
source -notrace [file join [file dirname [info script]] logic.tcl]
example::open xcku095-ffvb2104-2-e
