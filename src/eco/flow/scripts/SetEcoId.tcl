# Ties each bit of the ECO identification register to its constant, and enables the register for good.
# The program fills in the core's cell and the net for each bit.
apply {{core netOfBit} {
    current_instance -quiet
    current_instance [get_cells [list $core]]
    set cells [get_cells -quiet -hierarchical {*reg_eco_id_reg[*]}]
    current_instance -quiet
    if {[llength $cells] == 0} {
        return "success=1,foundEcoReg=0,freshIpInsertion=0,errCode=0,errMsg="
    }

    foreach {kind net cell output} {ground <const0> GND G power <const1> VCC P} {
        puts "# Checking $kind net..."
        if {[llength [get_nets -quiet $net]] > 0} continue
        if {[llength [get_cells -quiet $cell]] == 0} {
            puts "   Creating $kind cell"
            create_cell -reference $cell $cell
        }
        puts "   Creating $kind net"
        create_net $net
        connect_net -net $net -objects [get_pins $cell/$output]
    }

    set fresh 0
    foreach pin [get_pins -of_objects $cells -filter {DIRECTION==IN && (NAME=~*/D || NAME=~*/CE)}] {
        regexp {reg_eco_id_reg\[(\d+)\]/(D|CE)$} $pin -> bit input
        set oldNet [get_nets -quiet -of_objects [list $pin]]
        if {$input eq "D" && ![string match {*<const[01]>*} $oldNet]} { set fresh 1 }
        if {[llength $oldNet] > 0} {
            disconnect_net -prune -objects [list $pin]
        }
        set net [expr {$input eq "D" ? [dict get $netOfBit $bit] : "<const1>"}]
        connect_net -hier -net [get_nets $net] -objects [list $pin]
    }
    return "success=1,foundEcoReg=1,freshIpInsertion=$fresh,errCode=0,errMsg="
}} <ipInstanceName> { <newId> }
