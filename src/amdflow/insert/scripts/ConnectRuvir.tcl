current_instance
foreach net [get_nets -segments {<nets>}] { dict set zmi_old_nets $net {} }

#
# Connecting probes
#

puts "Connecting probes..."

set data_net_names {<dataNets>}
set data_ruvir_names {<dataPins>}

set trigger_net_names {<triggerNets>}
set trigger_ruvir_names {<triggerPins>}

<removeMarkDebug>
<removeDontTouch>
foreach probe_kind {data trigger} {
    puts "ZEMBREL: handling $probe_kind nets"
    set net_names [set ${probe_kind}_net_names]
    if {[llength $net_names] == 0} {
        puts "Nothing to handle. Done"
        continue
    }
    set net_segments [get_nets -segments $net_names]
    zmi_remove_mark_debug $net_segments
    zmi_remove_dont_touch $net_segments
    foreach net_name $net_names ruvir_name [set ${probe_kind}_ruvir_names] {
        connect_net -hier -net [get_nets [list $net_name]] -objects [get_pins [list $ruvir_name]]
    }
}
puts "Probes connected."

#
# Connecting capture clocks
#

puts "Connecting capture clocks..."
set clock_nets {<clockNets>}
set clock_pins {<clockPins>}
foreach clock_net $clock_nets clock_pin $clock_pins {
    set net_segments [get_nets -segments [list $clock_net]]
    zmi_remove_mark_debug $net_segments
    zmi_remove_dont_touch $net_segments
    connect_net -hier -net [get_nets [list $clock_net]] -objects [get_pins [list $clock_pin]]
}
puts "Capture clocks connected."

#
# Connecting transceivers
#

puts "Connecting transceivers..."

<ConnectTransceivers>
puts "Transceivers connected."
<ConnectI2C>
#
# Tie off unconnected nets
#

puts "Tie off unconnected nets."
set gndCellName <core>_GND
set gndNetName <core>_GND_net
if {[llength [get_cells -quiet $gndCellName]] == 0} {
    zmi_create cell $gndCellName -reference GND
}
if {[llength [get_nets -quiet $gndNetName]] == 0} {
    zmi_create net $gndNetName
    connect_net -net $gndNetName -objects $gndCellName/G
}
connect_net -hier -net $gndNetName -objects \
    [get_pins -of_objects [get_cells <core>] -filter {IS_CONNECTED==false && DIRECTION==IN}]
puts "Tie off done."
return 0
