# Builds the block design of the debug core's transceivers beside this script, and its HDL wrapper. Returns
#     0  when that is done
#     3  when the catalogue lacks an IP
#    -1, -2, -3  when the block design is open, is in the project, or is on the disk, and may not be replaced
#   -10  when the tool is too old

namespace eval zmi_link {
    variable top              <InstanceName>
    variable overwrite        <overwrite>
    variable part             <PART>
    variable type             <GT_TYPE>
    variable lanes            <USED_CHANNELS>
    variable rxLane           <RX_CHANNEL_INDEX>
    variable txRate           <TX_LINE_RATE>
    variable txRefClock       <TX_REFCLK_FREQUENCY>
    variable txUserBits       <TX_USER_DATA_WIDTH>
    variable txInnerBits      <TX_INT_DATA_WIDTH>
    variable rxRate           <RX_LINE_RATE>
    variable rxRefClock       <RX_REFCLK_FREQUENCY>
    variable rxUserBits       <RX_USER_DATA_WIDTH>
    variable rxInnerBits      <RX_INT_DATA_WIDTH>
    variable insertionLoss    <INS_LOSS_NYQ>
    variable freeClock        <FREERUN_FREQUENCY>

    variable folder   [file dirname [file normalize [info script]]]
    variable design   ${top}_gt_link
    variable laneBits [expr {$type eq "GTM" ? 256 : 128}]
    variable blocks   {gt_bridge_ip gt_quad_base bufg_gt util_reduced_logic xlconcat}
    variable extension
}

proc zmi_link::CheckVersion {} {
    regexp {\d+\.\d+} [version -short] version
    if {[package vcompare $version 2023.2] < 0} {
        puts "ERROR: This script needs version 2023.2 or newer, not $version."
        return -10
    }
    if {[package vcompare $version 2024.2] < 0} {
        puts "WARNING: This script is meant for version 2024.2 or newer, not $version."
    }
    return 0
}

proc zmi_link::NeedProject {} {
    variable folder
    variable part
    variable extension
    if {[llength [get_projects -quiet]] == 0} {
        for {set number 1} {[file exists $folder/project_$number]} {incr number} {}
        create_project project_$number $folder/project_$number -part $part
        set_property TARGET_LANGUAGE VHDL [current_project]
    }
    set extension [expr {[get_property TARGET_LANGUAGE [current_project]] eq "Verilog" ? "v" : "vhd"}]
    return 0
}

proc zmi_link::RemoveOldDesign {} {
    variable folder
    variable design
    variable overwrite
    set open [get_bd_designs -quiet $design]
    set added [get_files -quiet $design.bd]
    foreach found [list [llength $open] [llength $added] [file exists $folder/$design]] code {-1 -2 -3} {
        if {$found && !$overwrite} {
            puts "ERROR: The block design $design exists already."
            return $code
        }
    }
    if {[llength $open]} {
        close_bd_design $open
    }
    if {[llength $added]} {
        remove_files $added
    }
    file delete -force $folder/$design
    return 0
}

proc zmi_link::Definition {block} {
    lindex [get_ipdefs -quiet xilinx.com:ip:$block:*] end
}

proc zmi_link::CheckCatalogue {} {
    variable blocks
    foreach block $blocks {
        if {[Definition $block] eq {}} {
            puts "ERROR: The catalogue has no IP $block."
            return 3
        }
    }
    return 0
}

proc zmi_link::LinkSettings {} {
    foreach name {type txRate txRefClock txUserBits txInnerBits rxRate rxRefClock rxUserBits rxInnerBits insertionLoss} {
        variable $name
    }
    set isGtm [expr {$type eq "GTM"}]
    dict create GT_TYPE $type GT_DIRECTION DUPLEX \
        TX_LINE_RATE $txRate TX_REFCLK_FREQUENCY $txRefClock \
        TX_USER_DATA_WIDTH $txUserBits TX_INT_DATA_WIDTH $txInnerBits \
        TX_OUTCLK_SOURCE [expr {$isGtm ? "TXPROGDIVCLK" : "TXOUTCLKPMA"}] \
        RX_LINE_RATE $rxRate RX_REFCLK_FREQUENCY $rxRefClock \
        RX_USER_DATA_WIDTH $rxUserBits RX_INT_DATA_WIDTH $rxInnerBits \
        RX_OUTCLK_SOURCE [expr {$isGtm ? "RXPROGDIVCLK" : "RXOUTCLKPMA"}] \
        INS_LOSS_NYQ $insertionLoss RX_JTOL_FC [expr {min($rxRate / 12.5 * 7.4985003, 10)}]
}

proc zmi_link::Cell {name block {settings {}}} {
    set cell [create_bd_cell -type ip -vlnv [Definition $block] $name]
    dict for {key value} $settings {
        set_property CONFIG.$key $value $cell
    }
}

proc zmi_link::Join {args} {
    connect_bd_net {*}[get_bd_pins $args]
}

# A port of the design, and the pins that hang on it.
proc zmi_link::Port {direction name pins args} {
    set port [create_bd_port -dir $direction {*}$args $name]
    if {[llength $pins]} {
        connect_bd_net $port {*}[get_bd_pins $pins]
    }
}

proc zmi_link::Hertz {megahertz} {
    expr {round($megahertz * 1e6)}
}

proc zmi_link::AddQuad {} {
    foreach name {type lanes txRefClock freeClock} {
        variable $name
    }
    Cell bridge gt_bridge_ip \
        [list GT_TYPE $type BYPASS_MODE true IP_NO_OF_LANES [llength $lanes] IP_LR0_SETTINGS [LinkSettings]]
    Cell quad gt_quad_base [list GT_TYPE $type]

    set serial [create_bd_intf_port -mode Master -vlnv xilinx.com:interface:gt_rtl:1.0 GT_Serial]
    connect_bd_intf_net $serial [get_bd_intf_pins quad/GT_Serial]
    Port I ref_clk quad/GT_REFCLK0 -type clk -freq_hz [Hertz $txRefClock]
    Port I free_clk {quad/apb3clk bridge/apb3clk} -type clk -freq_hz [Hertz $freeClock]
    Port I reset bridge/gtreset_in
    Port I rate_sel bridge/rate_sel -from 3 -to 0
    Port O power_good {quad/gtpowergood bridge/gtpowergood}
    Port O link_status bridge/link_status_out
    Port O tx_reset_done bridge/tx_resetdone_out
    Port O rx_reset_done bridge/rx_resetdone_out
}

# Each half of the quad has PLLs of its own; a kind counts as locked when it is in all halves in use.
proc zmi_link::AddLocks {} {
    variable lanes
    foreach lane $lanes {
        set halves([expr {$lane / 2}]) {}
    }
    foreach pll {lcpll rpll} {
        Cell ${pll}_locks xlconcat [list NUM_PORTS [array size halves]]
        Cell ${pll}_locked util_reduced_logic [list C_OPERATION and C_SIZE [array size halves]]
        set input -1
        foreach half [lsort [array names halves]] {
            Join quad/hsclk${half}_${pll}lock ${pll}_locks/In[incr input]
        }
        Join ${pll}_locks/dout ${pll}_locked/Op1
        Port O ${pll}_lock [list ${pll}_locked/Res bridge/gt_${pll}_lock]
    }
}

# The lanes in the order of the ports ch0_... to ch3_...; the receiving lane comes first among the receivers.
proc zmi_link::LanesOf {direction} {
    variable lanes
    variable rxLane
    if {$direction eq "tx" || $rxLane ni $lanes} {
        return $lanes
    }
    linsert [lsearch -all -inline -not -exact $lanes $rxLane] 0 $rxLane
}

proc zmi_link::AddLanes {direction} {
    variable type
    variable laneBits
    set order [LanesOf $direction]
    set side [string toupper $direction]
    set clockPins [list ${direction}_clock/usrclk bridge/gt_${direction}usrclk]
    set number 0
    foreach lane $order {
        connect_bd_intf_net {*}[get_bd_intf_pins [list bridge/GT_$side$number quad/$side${lane}_GT_IP_Interface]]
        lappend clockPins quad/ch${lane}_${direction}usrclk
        set ch ch$number
        if {$direction eq "tx"} {
            Port I ${ch}_txdata bridge/${ch}_txdata_ext -from [expr {$laneBits - 1}] -to 0
            # A GTM has no such control, but the wrapper is the same for all types.
            Port I ${ch}_txdiffctrl [expr {$type eq "GTM" ? {} : "quad/ch${lane}_txdiffctrl"}] -from 4 -to 0
        } else {
            Port O ${ch}_rxdata bridge/${ch}_rxdata_ext -from [expr {$laneBits - 1}] -to 0
            Port I ${ch}_rxpd quad/ch${lane}_rxpd -from 1 -to 0
            Port I ${ch}_rxpolarity quad/ch${lane}_rxpolarity
        }
        incr number
    }
    Cell ${direction}_clock bufg_gt
    Join quad/ch[lindex $order 0]_${direction}outclk ${direction}_clock/outclk
    Port O ${direction}_clk $clockPins -type clk
}

proc zmi_link::WrapperFile {} {
    variable folder
    variable design
    variable extension
    return $folder/$design/hdl/${design}_wrapper.$extension
}

proc zmi_link::Run {} {
    variable folder
    variable design
    foreach step {CheckVersion NeedProject RemoveOldDesign CheckCatalogue} {
        set result [$step]
        if {$result != 0} {
            return $result
        }
    }
    create_bd_design -dir $folder $design
    AddQuad
    AddLocks
    AddLanes tx
    AddLanes rx
    validate_bd_design
    save_bd_design
    make_wrapper -top -files [get_files $design.bd]
    return 0
}

zmi_link::Run
