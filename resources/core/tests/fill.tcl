# Fills the templates from a table of tag values, as a build and a wrapper generation do.

namespace eval fill {
    variable archive [file dirname [file dirname [file normalize [info script]]]]

    # A unit is its groups, trigger width, data-only width, FIFO depth and pipes. Rates are in Gb/s.
    variable defaults {
        name zmi_top  family 7serie  type GTX  pll CPLL  lanes 0  rxLane 0  rate 5.0  division 1
        duplex 1  shared 0  cross 0  ipType 0  flow netlist  units {{1 1 0 512 0}}
    }
}

proc fill::bits {rate} {
    expr {$rate > 16.375 ? 128 : $rate > 6.6 ? 64 : 32}
}

# Each as name, direction, width (0 for a wire) and the signal inside the core wrapper.
proc fill::probe_ports {units} {
    set u -1
    foreach unit $units {
        lassign $unit groups widths(Trig) widths(Data)
        lappend ports cu[incr u]_Clk in 0 cu_Clk($u)
        for {set g 0} {$g < $groups} {incr g} {
            foreach kind {Trig Data} {
                if {$widths($kind)} {
                    lappend ports cu${u}_dg${g}_$kind in $widths($kind) \
                        "cu_${kind}($u)($g)([expr {$widths($kind) - 1}] downto 0)"
                }
            }
        }
        foreach {event direction} {EventEn in EventIn in EventOut out} {
            lappend ports cu${u}_$event $direction 0 cu_${event}($u)
        }
    }
    return $ports
}

proc fill::port_tags {group connectionsTag ports extension} {
    lassign {} entity instance connections
    foreach {name direction width inside} $ports {
        set left [expr {$width - 1}]
        if {$extension eq ".v"} {
            append entity "   ${direction}put wire [expr {$width > 1 ? "\[$left:0\]" : ""}] $name,\n"
            append instance "   .${name}($name),\n"
        } else {
            append entity "   $name : $direction std_logic[expr {$width ? "_vector($left downto 0)" : ""}];\n"
            append instance "   $name => $name,\n"
        }
        append connections [expr {$direction eq "in" ? "   $inside <= $name;\n" : "   $name <= $inside;\n"}]
    }
    list ${group}Entity $entity ${group}Component $entity ${group}Instance $instance $connectionsTag $connections
}

proc fill::channel_mapping {lanes rxLane extension} {
    lassign [expr {$extension eq ".v" ? {{assign } = \[ \]} : {{} <= ( )}}] assign is open close
    foreach leg {p n} {
        set k -1
        foreach lane $lanes {
            append text "${assign}gttx${leg}_out$open[incr k]$close $is GT_Serial_gtx_$leg$open$lane$close;\n"
        }
        append text "${assign}GT_Serial_grx_$leg$open$rxLane$close $is gtrx${leg}_in;\n"
    }
    return $text
}

proc fill::core_tags {case extension} {
    dict with case {}
    set probes [probe_ports $units]
    set crossPorts [expr {$cross ? {timeClk_in in 0 ct_TimeClk timeValue_in in 20 ct_TimeValue
                                    crossTrig_in in 0 ct_TrigIn crossTrig_out out 0 ct_TrigOut} : {}}]
    set attributes "attribute io_buffer_type : string;\n"
    set fixed [expr {$family eq "versal" ? {} : {gt_RefClkBufOut gt_RefClk_p gt_TX_p gt_txdiffctrl_in}}]
    foreach port [concat [lmap {port - - -} "$probes $crossPorts" {set port}] $fixed [expr {$duplex ? {} : {SCL SDA}}]] {
        append attributes "attribute io_buffer_type of $port : signal is \"none\";\n"
    }
    set tags [list InstanceName $name EntityName ${name}_wrapper BufferAttributes $attributes \
        CrossTriggerTimeClkBufferType [expr {$cross ? {attribute clock_buffer_type of timeClk_in : signal is "NONE";} : {}}] \
        IpType $ipType CrossTriggering $cross FullDuplex $duplex RefClkShared $shared \
        NrOfCaptureUnits [llength $units] LinkWidth [llength $lanes] \
        GtDataWidth [bits $rate] GtRxDataWidth [bits [expr {$rate / $division}]]]
    foreach tag {NrOfDataGroups TriggerWidths DataWidths FifoDepths NrOfPipes} column {0 1 2 3 4} {
        set u -1
        lappend tags $tag ([join [lmap unit $units {string cat [incr u] " => " [lindex $unit $column]}] ", "])
    }
    concat $tags [port_tags TriggerAndData Connections $probes $extension] \
        [port_tags CrossTrigger CrossTriggerConnections $crossPorts $extension]
}

proc fill::transceiver_tags {case extension} {
    dict with case {}
    set swingBits [expr {$family eq "7serie" || "$family $type" eq "ultrascale GTH" ? 4 : 5}]
    set usesShared [expr {$pll ne "CPLL"}]
    set tags [list ClkDivRatio 2 RefClkDivRatio [expr {$shared + 1}] UseSharedPll $usesShared \
        IncludeSharedPll $usesShared SharedPllReset $usesShared SharedPllIndex 0 SimGtRefClk 125.000000 \
        RefClkSel {"001"} RxLinkIndex [lsearch $lanes $rxLane] RxLinkRate 5.000000 c_TXDIFFCTRL_WIDTH $swingBits \
        UsePowerGood [expr {$family ne "7serie"}] PllFbDiv [expr {$usesShared ? 80 : 4}] PllFbDiv45 5 PllRefClkDiv 1 \
        QPllRefClkDiv 1 QPllFbDiv [expr {$usesShared ? 80 : 4}] QPllCfg {x"06801C1"} txusrclk 6.4 rxusrclk 6.4 \
        DeviceFamily {"VERSAL_PRIME"} GtInterfaceBits [expr {$type eq "GTM" ? 256 : 128}] \
        IBUFDS_TYPE [expr {$type eq "GTM" ? "IBUFDS_GTME5" : "IBUFDS_GTE5"}] \
        TransceiverChannelMapping [channel_mapping $lanes $rxLane $extension]]
    foreach side {Tx Rx} sideRate [list $rate [expr {$rate / $division}]] {
        set inner [expr {$type eq "GTP" ? 16 : $type in {GTX GTH} || $sideRate <= 6.6 ? 32 : 64}]
        set ratio [expr {[bits $sideRate] / $inner}]
        lappend tags ${side}UsrClkDivRatio $ratio ${side}UsrClkGated [expr {$ratio == 2 && $type eq "GTX"}] \
            ${side}OutClkPeriod [format %.6f [expr {$inner / $sideRate}]] ${side}Clk25Div 5 ${side}OutDiv 1
    }
    foreach lane {0 1 2 3} pin {rxn_in rxp_in txn_out txp_out} {
        lappend tags c_TXDIFFCTRL_$lane \"[format %0*b $swingBits 12]\" gt_$pin [string tolower $type]$pin
    }
    return $tags
}

proc fill::script_tags {case script} {
    dict with case {}
    set q [expr {[string match zmi_gt* $script] || $script eq "insert_ip_core_x.tcl" ? {} : "\""}]
    set tags [list has_ip_type0 [expr {!$ipType}] has_ip_type1 $ipType part xc7k325tffg900-2 family \"$family\" \
        transceiver_type \"[string tolower $type]\" gt_pll_type \"[string tolower $pll]\" ip_instance_name \"$name\" \
        insert_mode \"$flow\" diagnostic_mode $cross keep_mark_debug 0 txdiffctrl_vio 0 gt_refclk_period 8 maxThreads 2 \
        InstanceName $q$name$q EntityName $q$name$q MODE \"$flow\" overwrite 1 PART {"xcvm1802-vsva2197-2MP-e-S"} \
        GT_TYPE $q$type$q USED_CHANNELS "{ $lanes }" RX_CHANNEL_INDEX $rxLane INS_LOSS_NYQ 4 FREERUN_FREQUENCY 62.5 \
        CHANNEL_ENABLE {X0Y4 X0Y5} RX_EQ_MODE DFE-Auto_(no_sliding_TAP) RX_JTOL_FC 2.9994 TXPROGDIV_FREQ_SOURCE $pll \
        TXPROGDIV_FREQ_VAL 156.25 CPLL_FBDIV 4 CPLL_FBDIV_45 5 CPLL_REFCLK_DIV 1]
    foreach side {TX RX} sideRate [list $rate [expr {$rate / $division}]] {
        lappend tags ${side}_LINE_RATE $sideRate ${side}_REFCLK_FREQUENCY 125 ${side}_PLL_TYPE $pll ${side}_OUT_DIV 1 \
            ${side}_USER_DATA_WIDTH [bits $sideRate] ${side}_INT_DATA_WIDTH 32 ${side}_MASTER_CHANNEL X0Y4 \
            ${side}_REFCLK_SOURCE {X0Y4 clk0 X0Y5 clk0}
    }
    concat $tags [expr {[dict exists $case tags] ? [dict get $case tags] : {}}]
}

proc fill::removed_sections {case} {
    dict with case {}
    lmap {marker removed} [list <opt_64b_tx> [expr {$rate <= 6.6}] <opt_64b_rx> [expr {$rate / $division <= 6.6}] \
        <opt_cpll> [expr {$pll ne "CPLL"}] <opt_qpll> [expr {$pll ne "QPLL"}] \
        ultrasscale_remove [expr {$family eq "ultrascale"}] \
        "Versal GTY only>" [expr {$type eq "GTM"}] "Versal GTM only>" [expr {$type ne "GTM"}] \
        with_channel_1> [expr {[llength $lanes] < 2}] with_channel_2> [expr {[llength $lanes] < 3}] \
        with_channel_3> [expr {[llength $lanes] < 4}]] {if {$removed} {set marker} else continue}
}

proc fill::template {case template destination} {
    variable archive
    set extension [file extension $template]
    set tags [expr {$extension eq ".tcl" ? [script_tags $case $template] :
                    [concat [core_tags $case $extension] [transceiver_tags $case $extension]]}]
    set lines [split [read_file $archive/$template] \n]
    foreach marker [removed_sections $case] {
        set inside 0
        set lines [lmap line $lines {
            set isMarker [expr {[string first $marker $line] >= 0}]
            set inside [expr {$inside != $isMarker}]
            if {$inside || $isMarker} continue else {set line}
        }]
    }
    set map [concat {*}[lmap {tag value} $tags {list <$tag> $value}]]
    write_file $destination [string map $map [join $lines \n]]
}

# Makes the folder "src" of a build. The templates that this case doesn't use stay there unfilled.
proc fill::build {case sources} {
    variable archive
    dict with case {}
    file mkdir $sources
    exec cp -rL {*}[glob -directory $archive *.vhd *.tcl *.xdc 7serie ultrascale versal] $sources
    set t [string tolower $type]
    set templates {zmi_cfg_pkg_x.vhd zmi_gt_pkg_x.vhd zmi_top_x.vhd generate_ip_x.tcl}
    lappend templates {*}[switch -glob $family {
        7serie {
            list zmi_${t}7s_x.tcl 7serie/zmi_wrapper_x.vhd 7serie/zmi_core_wrapper_x.vhd \
                7serie/zmi_gt_family_pkg_${t}_x.vhd 7serie/zmi_gt_rx_tx_${t}_x.vhd
        }
        ultrascale* {
            list zmi_gt_x.tcl {*}[lmap part {{} core_ gt_} {string cat ultrascale/zmi_$part wrapper_x.vhd}]
        }
        versal { list versal/zmi_core_wrapper_x.vhd versal/zmi1_gtusrclk_x.xdc }
    }]
    foreach template $templates {
        template $case $template $sources/[string map [list _x. . versal/zmi_ versal/${name}_] $template]
        file delete $sources/$template
    }
    set rom [list 1 0x6ba7b810 0x9dad11d1 0x80b400c0 0x4fd430c8 {*}[lrepeat 123 0]]
    write_file $sources/zmi_ipir.mem [join [lmap word $rom {format %08x $word}] \n]
}

proc fill::wrappers {case folder} {
    dict with case {}
    file mkdir $folder
    foreach extension {vhd v} {
        template $case versal/zmi_gt_wrapper_x.$extension $folder/${name}_gt_wrapper.$extension
        template $case versal/zmi_wrapper_${flow}_x.$extension $folder/${name}_wrapper.$extension
        if {$flow eq "netlist"} {
            template $case versal/zmi_core_dummy_x.$extension $folder/${name}_core_dummy.$extension
        }
    }
    foreach script {generate_gt_link_bd non_project_mode_read_files project_mode_add_files} {
        template $case ${script}_x.tcl $folder/$script.tcl
    }
}
