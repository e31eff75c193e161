proc zmi_output_net {pin new_net} {
    if {[llength [get_nets -quiet -of_objects $pin]] == 0} {
        create_net $new_net
        lappend ::zmi_created net $new_net
        connect_net -hier -net $new_net -objects $pin
    } else {
        foreach net [get_nets -segments -of_objects $pin] { dict set ::zmi_old_nets $net {} }
    }
    return [get_nets -of_objects $pin]
}
set buf_net [zmi_output_net [get_pins [lindex $refclk_buf 0]/O] <bufferNet>]
set odiv2_net [zmi_output_net [get_pins [lindex $refclk_buf 0]/ODIV2] <odiv2Net>]

