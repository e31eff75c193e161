# usage: tclsh core_test.tcl builds|versal

source [file dirname [info script]]/judge.tcl
source [file dirname [info script]]/fill.tcl

set failures 0

# Runs the body in a folder whose name has a blank, with the case's settings as variables and as `case`.
proc for_cases {table body} {
    foreach {title settings} $table {
        set case [dict merge $fill::defaults $settings]
        judge::in_scratch_folder scratch {
            set failed [catch {apply [list {case folder} "dict with case {}\n$body"] $case "$scratch/my run"} message]
        }
        incr ::failures $failed
        puts [expr {$failed ? "FAIL $title: $message" : "PASS $title"}]
    }
}

proc generate {folder {outputName {}}} {
    uplevel 1 [list judge::in_standin [list source -notrace $folder/src/generate_ip.tcl] $outputName]
}

proc check_memories {verilog units} {
    set found [lmap {- left last} [regexp -all -inline {reg (?:\[(\d+):0\] )?memory\[(\d+):0\]} $verilog] {
        list [expr {$last + 1}] [expr {$left eq {} ? 1 : $left + 1}]
    }]
    foreach unit $units {
        lassign $unit - triggers data depth
        demand {[list $depth [expr {$triggers + $data}]] in $found} "No memory fits $unit among $found."
    }
    demand {[string match -nocase *[format %032b 0x6ba7b810]* $verilog]} "The ROM has no UUID."
}

# Puts the netlist into a cell, as the insertion does.
proc check_netlist {folder top lanes} {
    lassign [judge::in_standin [string map [list @FILES@ [list $folder/$top]] {
        create_project -in_memory
        link_design -top top
        create_cell -reference core -black_box u0
        update_design -cells u0 -from_file [string cat @FILES@ .edf]
        read_xdc -no_add -cells u0 [list [string cat @FILES@ .xdc]]
        set cells [get_cells -hierarchical -filter {NAME =~ u0/*/reg_eco_id_reg[*]}]
        list [get_pins u0/*] [get_pins -of_objects $cells -filter {IS_CONNECTED && DIRECTION == IN}] \
            [get_cells -quiet -hierarchical *zmi_top] [get_clocks -quiet]
    }]] pins ecoPins likeTheCore clocks
    demand {{u0/cu0_dg0_Trig[0]} in $pins} "The pins are $pins."
    if {![string match *_core_wrapper $top]} {
        demand {"u0/gt_TX_p\[[expr {[llength $lanes] - 1}]\]" in $pins && "u0/gt_RX_p" in $pins} "The pins are $pins."
    }
    demand {[llength $ecoPins] == 32} "reg_eco_id has the connected inputs $ecoPins."
    demand {$likeTheCore eq {} && $clocks eq {}} "The core brings along: $likeTheCore $clocks"
}

proc builds {} {
    set mixed {{3 8 0 1024 0} {1 33 40 512 2} {2 1 1 600 1}}
    for_cases [list \
        "GTX, one probe"             {} \
        "GTX, fast, 16 by 16"        [list pll QPLL rate 10.0 lanes {0 1 2 3} rxLane 2 units [lrepeat 16 {16 5 2 512 1}]] \
        "GTP, I2C"                   [list type GTP pll QPLL duplex 0 name my_core units $mixed] \
        "GTH, slow receiver, shared" {type GTH pll QPLL rate 10.0 division 2 shared 1 cross 1} \
        "UltraScale GTH, wide IP"    {family ultrascale type GTH rate 12.5 ipType 1 units {{1 16 1000 512 1}}} \
        "UltraScale GTY, I2C"        {family ultrascale type GTY duplex 0 shared 1 lanes {1 3} rxLane 3} \
        "UltraScale+ GTY"            [list family ultrascale+ type GTY pll QPLL0 rate 25.0 lanes {0 1 2 3} units $mixed] \
        "Versal"                     {family versal type GTY name my_core cross 1 duplex 0 lanes {0 2} flow rtl} \
    ] {
        fill::build $case $folder/src
        set result [generate $folder output]
        set log $folder/impl/$name.runs/synth_1/runme.log
        demand {$result eq "0"} "$result\n[expr {[file exists $log] ? [read_file $log] : $output}]"
        demand {[string match "*captured here: $log\n*synth_1 finished*" $output]} $output
        demand {![string match -nocase *ERROR:* [read_file $log]]} [read_file $log]
        judge::no_tag_left [glob -directory [file dirname $log] without_port_attributes/*.vhd]

        set top $name[expr {$family eq "versal" ? "_core" : ""}]_wrapper
        check_memories [read_file [file dirname $log]/$top.v] $units
        check_netlist $folder $top $lanes
        judge::simulation $folder/src $name
    }

    for_cases {"An error in the HDL" {}} {
        fill::build $case $folder/src
        write_file $folder/src/zmi_sync.vhd "entity zmi_sync was"
        demand {[string match ERROR:* [generate $folder]]} "The script reports success."
        set log [read_file $folder/impl/$name.runs/synth_1/runme.log]
        demand {[regexp -line {^ERROR:.*zmi_sync.vhd} $log]} $log
        demand {![file exists $folder/${name}_wrapper.edf]} "There is a netlist."
    }

    for_cases {"The VIO's script" {}} {
        demand {[judge::in_standin "create_project -in_memory
            source -notrace [list $fill::archive/vio_txdiffctrl_x.tcl]
            get_property CONFIG.C_NUM_PROBE_OUT \[get_ips vio_txdiffctrl\]"] == 5} "The VIO isn't there."
    }
}

proc versal {} {
    set probes {{2 1 0 512 0} {1 8 3 512 0}}
    for_cases [list \
        "netlist, GTY, one lane"   {type GTY lanes 3 rxLane 3} \
        "netlist, GTM, four lanes" {type GTM lanes {0 1 2 3} rxLane 1 rate 25.0 division 2 name my_core} \
        "RTL, GTY, three lanes"    [list flow rtl type GTY lanes {0 2 3} rxLane 2 cross 1 units $probes] \
        "RTL, GTM, two lanes"      [list flow rtl type GTM lanes {0 2} rate 10.0 units $probes] \
    ] {
        fill::wrappers [dict replace $case family versal] $folder
        set ports [judge::versal_wrappers $folder $name]
        demand {[list gt_TX_p output [llength $lanes]] in $ports} "The ports are $ports."
        demand {({gt_txdiffctrl_in input 20} in $ports) == ($type ne "GTM")} "The ports are $ports."
        demand {({cu1_dg0_Data input 3} in $ports) == ($flow eq "rtl")} "The ports are $ports."

        # Without an open project the script makes one.
        demand {[judge::in_standin [list source -notrace $folder/generate_gt_link_bd.tcl]] == 0} "No block design."
        set design [read_file $folder/${name}_gt_link/${name}_gt_link.bd]
        demand {[file exists $folder/project_1/project_1.xpr]} "There is no project."
        demand {"joined /quad/RX${rxLane}_GT_IP_Interface /bridge/GT_RX0" in [split $design \n]} $design
    }

    for_cases {"The insertion" {family versal type GTY units {{1 2 2 512 0}} tags {
        TRIGGER_NET_NAMES { u_core/u_ctrl/state[1] gen[0].u_lane/q[3] }
        TRIGGER_RUVIR_NAMES { cu0_dg0_Trig[0] cu0_dg0_Trig[1] }
        DATA_NET_NAMES { {odd $[name]} } DATA_RUVIR_NAMES { cu0_dg0_Data[0] } CLOCK_NETS { sys_clk } CLOCK_PINS { cu0_Clk }
    }}} {
        fill::build $case $folder/src
        generate $folder
        fill::template $case insert_ip_core_x.tcl $folder/insert_ip_core.tcl
        set results [judge::in_standin [string map [list @EXAMPLE@ [list $judge::standin/example] \
                                                        @INSERT@ [list source -notrace $folder/insert_ip_core.tcl]] {
            source -notrace @EXAMPLE@/design.tcl
            lappend results [@INSERT@]
            source -notrace @EXAMPLE@/versal.tcl
            example::register {{odd $[name]}} sys_clk
            current_instance u_core
            lappend results [@INSERT@] [@INSERT@]
            set core u_debug/i_zmi_top_core
            foreach pin {cu0_dg0_Trig[0] cu0_dg0_Trig[1] cu0_dg0_Data[0] cu0_dg0_Data[1] cu0_Clk gt_rx_data_in[31]} {
                lappend results {*}[get_pins -leaf -of_objects [get_nets $core/$pin] -filter {DIRECTION == OUT}]
            }
            lappend results [get_pins -quiet $core/* -filter {DIRECTION == IN && !IS_CONNECTED}] \
                [get_pins -quiet $core/gt_* -filter !IS_CONNECTED]
        }]]
        set wanted [list -1 0 1 {u_core/u_ctrl/state_reg[1]/Q} {gen[0].u_lane/q_reg[3]/Q} {odd $[name]_reg/Q} \
            u_debug/zmi_top_GND/G sys_clk_bufg/O {u_debug/i_zmi_top_gt/gt_rx_data_driver[31]/O} {} {}]
        demand {$results eq $wanted} $results
    }
}

[lindex $argv 0]
exit $failures
