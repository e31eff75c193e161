
# Finding the design's reference clock buffer
proc zmi_cells_behind {objects type} {
    if {[llength $objects] == 0} { return {} }
    set nets [get_nets -quiet -segments -of_objects $objects]
    if {[llength $nets] == 0} { return {} }
    return [get_cells -quiet -filter "REF_NAME =~ $type" -of_objects [get_pins -leaf -of_objects $nets]]
}
set refclk_pin <pin>
set refclk_source [get_ports -quiet -of_objects [get_package_pins $refclk_pin]]
set refclk_pad [zmi_cells_behind $refclk_source IBUF]
if {[llength $refclk_pad] == 1} { set refclk_source [get_pins [lindex $refclk_pad 0]/O] }
set refclk_buf [zmi_cells_behind $refclk_source IBUFDS_GT*]
if {[llength $refclk_buf] != 1} {
    return "ERROR: expected one reference clock buffer on pin $refclk_pin, found [llength $refclk_buf]."
}
set odiv2_setting <odiv2Setting>
if {$odiv2_setting ne "" && [get_property REFCLK_HROW_CK_SEL $refclk_buf] ne $odiv2_setting} {
    return "ERROR: to share its clock, $refclk_buf must have REFCLK_HROW_CK_SEL set to $odiv2_setting."
}
