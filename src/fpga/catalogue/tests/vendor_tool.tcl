# Stands in for the vendor tool: answers the commands of the database export for a handful of parts.
#
# usage: tclsh vendor_tool.tcl SCRIPT

# name, family, device, package, speed grade
set parts {
    {xc7k70tfbg676-1             kintex7      xc7k70t  fbg676    -1}
    {xc7k70tfbg676-2L            kintex7      xc7k70t  fbg676    -2L}
    {xc7s50csga324-1             spartan7     xc7s50   csga324   -1}
    {xc7vh580thcg1155-2          virtex7      xc7vh580t hcg1155  -2}
    {xcvc1902-vsva2197-2MP-e-S   versalaicore xcvc1902 vsva2197  -2MP}
    {xcku5p-broken-1-e           kintexuplus  xcku5p   broken    -1}
}

# device, ball, function, bank, die
set pins {
    {xc7k70t   G4   MGTXRXP0_115         115 SLR0}
    {xc7k70t   G3   MGTXRXN0_115         115 SLR0}
    {xc7k70t   H2   MGTXTXP0_115         115 SLR0}
    {xc7k70t   D6   MGTREFCLK0P_115      115 SLR0}
    {xc7k70t   A1   GND                  {}  SLR0}
    {xc7k70t   H6   MGTAVTTRCAL_115      115 SLR0}
    {xc7k70t   U21  IO_L6N_T0_D08_VREF_14 14 SLR0}
    {xc7vh580t A18  MGTZRXN3_300         300 SLR1}
    {xc7vh580t AB4  MGTHRXP2_113         113 SLR0}
    {xcvc1902  AB46 GTY_TXN3_103         103 SLR0}
    {xcvc1902  AC39 GTY_REFCLKP1_103     103 SLR0}
}

proc Rows {table column value} {
    return [lsearch -all -inline -exact -index $column $table $value]
}

proc get_parts {} { return [lmap part $::parts {lindex $part 0}] }

proc link_design {option part} {
    set ::device [lindex [Rows $::parts 0 $part] 0 2]
    if {[llength [get_package_pins]] == 0} {
        error "no device data"
    }
}

proc close_project {} { unset ::device }

proc get_package_pins {} { return [lmap pin [Rows $::pins 0 $::device] {lindex $pin 1}] }
proc get_slrs {args} {
    if {[llength $args] == 2} {
        return [lindex [Rows $::pins 1 [lindex $args 1]] 0 4]
    }
    return [lsort -unique [lmap pin [Rows $::pins 0 $::device] {lindex $pin 4}]]
}
proc get_sites {option pin} { return $pin }
proc get_iobanks {args} { return [lindex $args end] }

proc get_property {args} {
    lassign [lrange $args end-1 end] property object
    switch $property {
        NAME      { return $object }
        FAMILY    { return [lindex [Rows $::parts 0 $object] 0 1] }
        DEVICE    { return [lindex [Rows $::parts 0 $object] 0 2] }
        PACKAGE   { return [lindex [Rows $::parts 0 $object] 0 3] }
        SPEED     { return [lindex [Rows $::parts 0 $object] 0 4] }
        PIN_FUNC  { return [lindex [Rows $::pins 1 $object] 0 2] }
        BANK      { return [lindex [Rows $::pins 1 $object] 0 3] }
        BANK_TYPE { return [expr {$object > 100 ? "BT_MGT" : "BT_HIGH_RANGE"}] }
    }
    error "unknown property $property"
}

source [lindex $argv 0]
