# Looks for the ECO identification register of the debug core. Tells the nets on its D inputs, and the id that they
# make: 0 before the first ECO, when no constants are on them.
# The program fills in the names in angle brackets.
apply {{core} {
    current_instance -quiet
    current_instance [get_cells [list $core]]
    set cells [get_cells -quiet -hierarchical {*reg_eco_id_reg[*]}]
    set found [expr {[llength $cells] > 0}]
    set fresh 0
    set id 0
    set nets {}
    if {$found} {
        set pins [get_pins -of_objects $cells -filter {DIRECTION==IN && NAME=~*/D}]
        set nets [get_nets -quiet -of_objects $pins]
        foreach pin $pins {
            regexp {\[(\d+)\]/D$} $pin -> bit
            set net [get_nets -quiet -of_objects [list $pin]]
            if {![string match {*<const[01]>*} $net]} { set fresh 1 }
            if {[string match *<const1>* $net]} { incr id [expr {1 << $bit}] }
        }
    }
    current_instance -quiet
    return "success=1,foundEcoReg=$found,freshIpInsertion=$fresh,nets=$nets,errCode=0,errMsg=,ecoId=$id"
}} <ipInstanceName>
