# Looks for the ECO identification register of the debug core, and tells the nets on its D inputs.
# The program fills in the names in angle brackets.
apply {{core} {
    current_instance -quiet
    current_instance [get_cells [list $core]]
    set cells [get_cells -quiet -hierarchical {*reg_eco_id_reg[*]}]
    set found [expr {[llength $cells] > 0}]
    set fresh 0
    set nets {}
    if {$found} {
        set nets [get_nets -quiet -of_objects [get_pins -of_objects $cells -filter {DIRECTION==IN && NAME=~*/D}]]
        foreach net $nets {
            if {![string match {*<const[01]>*} $net]} { set fresh 1 }
        }
    }
    current_instance -quiet
    return "success=1,foundEcoReg=$found,freshIpInsertion=$fresh,nets=$nets,errCode=0,errMsg="
}} <ipInstanceName>
