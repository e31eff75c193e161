proc zmi_cells {module} {
    get_cells -quiet -hierarchical -filter "REF_NAME == $module || ORIG_REF_NAME == $module"
}
if {[llength [zmi_cells <core>_core_wrapper]]} {
    return "ERROR: The debug core <core> is in the design already. Open the design anew."
}
if {[llength [zmi_cells <core>_wrapper]] != 1 || ![llength [zmi_cells <core>_core_dummy]]} {
    return "ERROR: The design needs one instance of the wrapper <core>_wrapper, with the dummy inside."
}
set link_pins [get_pins -quiet -of_objects [zmi_cells <core>_gt_wrapper]]
foreach {pin what wanted} {
    gttxp_out      {Number of lanes} <lanes>
    gt_tx_data_in  {Bits to send}    <bitsSent>
    gt_rx_data_out {Bits to receive} <bitsReceived>
} {
    set found [llength [filter -quiet $link_pins "REF_PIN_NAME =~ $pin*"]]
    if {$found && $found != $wanted} {
        return "ERROR: $what: $found in the design's wrapper, $wanted in the project. Generate the wrapper anew."
    }
}
