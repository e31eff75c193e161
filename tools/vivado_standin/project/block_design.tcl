# One block design at a time. Its connections are checked, and its HDL wrapper has the real ports and no inside.

kind bd_design
kind bd_cell CONFIG.*
kind bd_port
kind bd_pin
tables bdNetOf  ;# pin or port -> net, named after its first end
tables bdDriver ;# net -> the output or input port that drives it

# IP -> direction -> the patterns of its pins; `needed` are inputs that may not stay open
variable blockPins {
    gt_bridge_ip {
        needed {apb3clk gtreset_in gtpowergood gt_lcpll_lock gt_rpll_lock gt_txusrclk gt_rxusrclk}
        I {rate_sel ch[0-3]_txdata_ext}
        O {link_status_out [tr]x_resetdone_out ch[0-3]_rxdata_ext}
        interface {GT_[TR]X[0-3]}
    }
    gt_quad_base {
        needed {apb3clk GT_REFCLK0}
        I {ch[0-3]_[tr]xusrclk ch[0-3]_txdiffctrl ch[0-3]_rxpd ch[0-3]_rxpolarity}
        O {gtpowergood hsclk[01]_lcplllock hsclk[01]_rplllock ch[0-3]_[tr]xoutclk}
        interface {GT_Serial [TR]X[0-3]_GT_IP_Interface}
    }
    bufg_gt {needed outclk O usrclk}
    util_reduced_logic {needed Op1 O Res}
    xlconcat {needed In0 I In[1-9] O dout}
}

proc bd_command {name options parameters body} {
    command $name $options $parameters "NeedOpen bd_design $name\n$body"
}

proc BlockDesignFile {} {
    Stored bd_design [lindex [Members bd_design] 0] FILE
}

project_command create_bd_design {-dir=} {name} {
    set folder [file join [Option dir [ProjectFolder srcs]/bd] $name]
    if {[array size db::bd_design] || [file exists $folder]} {
        Fail "A block design is open, or '$folder' exists already."
    }
    file mkdir $folder
    set path [AddFile [WriteFile $folder/$name.bd {}] sources_1]
    Result bd_design [list [Add bd_design $name [list FILE $path]]]
}

query project bd_design

bd_command close_bd_design {} {design} {
    One bd_design $design
    Clear bd_design bd_cell bd_port bd_pin bdNetOf bdDriver
}

bd_command create_bd_cell {-type= -vlnv=} {name} {
    lassign [split [Required vlnv] :] vendor library ip
    NeedInCatalogue $vendor $library $ip
    Result bd_cell [list [Add bd_cell /$name [list IPDEF $ip]]]
}

on_setting bd_cell { CheckSetting [Stored bd_cell $name IPDEF] $key $value }

bd_command create_bd_port {-dir= -type= -freq_hz= -from= -to=} {name} {
    if {[Required dir] ni {I O} || ![string is entier [Option freq_hz]]} {
        Fail "The port '$name' needs the direction I or O, and a whole number as its frequency."
    }
    Result bd_port [list [Add bd_port /$name [list DIR $opt(dir) LEFT [Option from]]]]
}

# The only interface known is that of a quad's serial pins.
bd_command create_bd_intf_port {-mode= -vlnv=} {name} {
    if {![string match xilinx.com:interface:gt_rtl:* [Required vlnv]]} {
        Fail "There is no interface '$opt(vlnv)'."
    }
    Result bd_port [list [Add bd_port /$name {DIR interface}]]
}

proc BlockPins {paths directions} {
    set found {}
    foreach path [Words $paths] {
        set pin /[string trimleft $path /]
        set direction [BlockPinDirection $pin]
        if {$direction ni $directions} {
            Fail "There is no pin '$path'."
        }
        if {![Exists bd_pin $pin]} {
            Add bd_pin $pin [list DIR $direction]
        }
        lappend found $pin
    }
    Found bd_pin $found
}

proc BlockPinDirection {pin} {
    variable blockPins
    dict for {direction patterns} [dict get $blockPins [Stored bd_cell [One bd_cell [Parent $pin]] IPDEF]] {
        if {[MatchesAny $patterns [Leaf $pin]]} {
            return $direction
        }
    }
}

bd_command get_bd_pins {} {paths} { BlockPins $paths {needed I O} }
bd_command get_bd_intf_pins {} {paths} { BlockPins $paths interface }

proc ConnectBlockEnds {words isInterface} {
    set ends [Objects {bd_pin bd_port} [join $words]]
    if {[llength $ends] < 4} {
        Fail "A net needs two ends."
    }
    set net [lindex $ends 1]
    foreach {kind name} $ends {
        set direction [Stored $kind $name DIR]
        if {[info exists db::bdNetOf($name)] || ($direction eq "interface") != $isInterface} {
            Fail "'$name' is connected already, or is of another sort."
        }
        if {"$kind $direction" in {{bd_pin O} {bd_port I}}} {
            if {[info exists db::bdDriver($net)]} {
                Fail "'$name' would be a second driver beside '$db::bdDriver($net)'."
            }
            set db::bdDriver($net) $name
        }
        set db::bdNetOf($name) $net
    }
}

bd_command connect_bd_net {} {args} { ConnectBlockEnds $args 0 }
bd_command connect_bd_intf_net {} {args} { ConnectBlockEnds $args 1 }

bd_command validate_bd_design {} {} {
    variable blockPins
    set needed [lmap port [Members bd_port] {if {[Stored bd_port $port DIR] eq "O"} {set port} else continue}]
    foreach cell [Members bd_cell] {
        foreach pin [dict get $blockPins [Stored bd_cell $cell IPDEF] needed] {
            lappend needed $cell/$pin
        }
    }
    foreach name $needed {
        if {![info exists db::bdNetOf($name)] || ![info exists db::bdDriver($db::bdNetOf($name))]} {
            Fail "'$name' has no driver."
        }
    }
}

# One line for each cell and each connection, for tests to read.
bd_command save_bd_design {} {} {
    set lines [lmap cell [Members bd_cell] {list cell $cell {*}$db::bd_cell($cell)}]
    foreach name [lsort [array names db::bdNetOf]] {
        lappend lines [list joined $name $db::bdNetOf($name)]
    }
    WriteFile [BlockDesignFile] [join $lines \n]
    return
}

# As name, direction and highest bit, which is empty for a single wire.
proc WrapperPorts {} {
    set ports {}
    foreach port [Members bd_port] {
        set name [Leaf $port]
        if {[Stored bd_port $port DIR] eq "interface"} {
            lappend ports ${name}_grx_p I 3 ${name}_grx_n I 3 ${name}_gtx_p O 3 ${name}_gtx_n O 3
        } else {
            lappend ports $name [Stored bd_port $port DIR] [Stored bd_port $port LEFT]
        }
    }
    return $ports
}

proc VerilogWrapper {module} {
    set ports [lmap {name direction left} [WrapperPorts] {
        string cat "   " [dict get {I input O output} $direction] [expr {$left eq {} ? "" : " \[$left:0\]"}] " $name"
    }]
    return "module $module (\n[join $ports ,\n]);\nendmodule"
}

proc VhdlWrapper {entity} {
    set ports [lmap {name direction left} [WrapperPorts] {
        set type [expr {$left eq {} ? "std_logic" : "std_logic_vector($left downto 0)"}]
        string cat "   $name : [dict get {I in O out} $direction] $type"
    }]
    string cat "library ieee;\nuse ieee.std_logic_1164.all;\n\n" \
        "entity $entity is port (\n" [join $ports ";\n"] ");\nend entity;\n\n" \
        "architecture empty of $entity is\nbegin\nend architecture;"
}

bd_command make_wrapper {-top -files=} {} {
    set design [One file [Required files]]
    if {$design ne [BlockDesignFile]} {
        Fail "'$design' isn't the open block design."
    }
    set name [file rootname [file tail $design]]_wrapper
    set folder [file dirname $design]/hdl
    file mkdir $folder
    if {[ProjectProperty TARGET_LANGUAGE] eq "Verilog"} {
        return [WriteFile $folder/$name.v [VerilogWrapper $name]]
    }
    WriteFile $folder/$name.vhd [VhdlWrapper $name]
}
