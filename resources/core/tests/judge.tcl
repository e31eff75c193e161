# Judges filled templates by GHDL, Icarus and the stand-in, whoever has filled them. Ends with an error that tells
# what is wrong.
#
# usage: tclsh judge.tcl build FOLDER INSTANCE LANES MEMORIES UUID    the folder of a build; see judge::build
#        tclsh judge.tcl versal_wrappers FOLDER INSTANCE              the output folder of a wrapper generation
#        tclsh judge.tcl in_standin SCRIPT                            prints what the script returns

namespace eval judge {
    variable here [file dirname [file normalize [info script]]]
    variable standin [file normalize $here/../../../tools/vivado_standin]
}

proc read_file {path} {
    set channel [open $path]
    try {read $channel} finally {close $channel}
}

proc write_file {path text} {
    set channel [open $path w]
    puts $channel $text
    close $channel
}

proc demand {condition what} {
    if {![uplevel 1 [list expr $condition]]} {
        error $what
    }
}

proc judge::in_scratch_folder {folderName script} {
    upvar 1 $folderName folder
    set folder [exec mktemp -d]
    set before [pwd]
    cd $folder
    try {uplevel 1 $script} finally {
        cd $before
        file delete -force $folder
    }
}

# Runs a script in the stand-in, and returns its result. What the tool prints goes into a variable, if one is named.
proc judge::in_standin {script {outputName {}}} {
    variable standin
    if {$outputName ne {}} {
        upvar 1 $outputName output
    }
    in_scratch_folder folder {
        write_file script.tcl "set_param tcl.collectionResultDisplayLimit 0\nputs \"RESULT \[[list eval $script]\]\""
        set output [exec $standin/vivado -mode batch -notrace -source script.tcl 2>@1]
    }
    regexp {\nRESULT ?(.*)} $output -> result
    return $result
}

proc judge::no_tag_left {paths} {
    foreach path $paths {
        set code [regsub -all {(--|//|#)[^\n]*} [read_file $path] {}]
        demand {![regexp {<[A-Za-z_]\w*>} $code tag]} "A tag is left in $path."
    }
}

# Takes the number of lanes, each unit's memory as depth and width, and the UUID as 32 digits.
proc judge::build {folder instance lanes memories uuid} {
    set run $folder/impl/$instance.runs/synth_1
    set top $instance[expr {[file exists $folder/src/versal] ? "_core" : ""}]_wrapper
    set files [glob -directory $run without_port_attributes/*.vhd]
    no_tag_left $files
    storage [read_file $run/$top.v] $memories $uuid
    netlist $folder/$top $lanes
    simulation $folder/src $instance
    if {![file exists $folder/src/versal]} {
        regexp {zmi_gt_rx_tx(_gt.)} $files -> kind
        transceivers $files $folder/src/zmi[expr {[info exists kind] ? "${kind}7s" : "_gt"}].tcl
    }
}

proc judge::storage {verilog memories uuid} {
    set found [lmap {- left last} [regexp -all -inline {reg (?:\[(\d+):0\] )?memory\[(\d+):0\]} $verilog] {
        list [expr {$last + 1}] [expr {$left eq {} ? 1 : $left + 1}]
    }]
    foreach memory $memories {
        demand {$memory in $found} "There is no memory $memory among $found."
    }
    foreach word [regexp -all -inline {.{8}} $uuid] {
        demand {[string first [format %032b 0x$word] $verilog] >= 0} "The ROM lacks $word of the UUID."
    }
}

# Puts the netlist into a cell, as the insertion does.
proc judge::netlist {files lanes} {
    lassign [in_standin [string map [list @FILES@ [list $files]] {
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
    if {![string match *_core_wrapper $files]} {
        demand {"u0/gt_TX_p\[[expr {$lanes - 1}]\]" in $pins && "u0/gt_RX_p" in $pins} "The pins are $pins."
    }
    demand {[llength $ecoPins] == 32} "reg_eco_id has the connected inputs $ecoPins."
    demand {$likeTheCore eq {} && $clocks eq {}} "The core brings along: $likeTheCore $clocks"
}

proc judge::simulation {sources instance} {
    variable here
    set wrapper [lindex [glob -directory $sources */zmi_core_wrapper.vhd */${instance}_core_wrapper.vhd] 0]
    set connections {}
    foreach line [split [read_file $wrapper] \n] {
        if {[regexp {^\s*(cu(\d+)_dg(\d+)_(Trig|Data))\s*:[^(]*(.*);} $line -> port unit group kind range]} {
            append connections "$port => ${kind}($unit)($group)$range,\n"
        } elseif {[regexp {^\s*(cu(\d+)_)Clk\s*:} $line -> cu unit]} {
            append connections "${cu}Clk => probe_clk, ${cu}EventEn => event_enable, ${cu}EventIn => event_in,\
                                ${cu}EventOut => EventOut($unit),\n"
        } elseif {[regexp {^\s*timeClk_in\s*:} $line]} {
            append connections {timeClk_in => probe_clk, timeValue_in => x"ABCDE", crossTrig_in => trig_in,
                                crossTrig_out => trig_out,}
        }
    }
    set files [lmap name {base_pkg cfg_pkg gt_pkg sync capture_unit id_rom registers i2c_receiver top} {
        file normalize $sources/zmi_$name.vhd
    }]
    lappend files [file normalize $wrapper]
    set rom [file normalize $sources/zmi_ipir.mem]
    in_scratch_folder folder {
        file copy $rom .
        write_file bench.vhd [string map [list @CORE@ ${instance}_core_wrapper @PROBE_PORTS@ $connections] \
            [read_file $here/core_bench.vhd]]
        exec ghdl -a --std=08 {*}$files bench.vhd 2>@1
        set output [exec ghdl -r --std=08 core_bench --ieee-asserts=disable 2>@1]
    }
    demand {[string match "*all came out*" $output]} $output
}

# Takes the files of the build, and the wizard's script.
proc judge::transceivers {files script} {
    variable here
    regexp {component zmi_gt is(.*?)end component} [join [lmap path $files {read_file $path}]] -> ports
    regexp {(\w+)txp_out} $ports -> serial
    if {[string match gt0_* $serial]} {
        set wizard {
            gt0_txoutclk_out <= tx_clk;
            gt0_rxoutclk_out <= rx_clk;
            @SERIAL@txp_out  <= gt0_txdata_in(0);
            gt0_rxdata_out   <= (others => @SERIAL@rxp_in);
        }
        set clocks {@FREE_CLK@ gt0_drpclk_in @TX_CLK@ gt0_txusrclk2_in @RX_CLK@ gt0_rxusrclk2_in}
    } else {
        set wizard {
            txoutclk_out <= (others => tx_clk);
            rxoutclk_out <= (others => rx_clk);
            g_lane : for i in 0 to c_lanes - 1 generate
               @SERIAL@txp_out(i) <= gtwiz_userdata_tx_in(i * c_tx_bits);
               gtwiz_userdata_rx_out((i + 1) * c_rx_bits - 1 downto i * c_rx_bits) <= (others => @SERIAL@rxp_in(i));
            end generate;
        }
        set clocks {@FREE_CLK@ gtwiz_reset_clk_freerun_in(0) @TX_CLK@ txusrclk2_in(0) @RX_CLK@ rxusrclk2_in(0)}
        set ports [string map {t_one {std_logic_vector(0 downto 0)}
                               t_lanes {std_logic_vector(c_lanes - 1 downto 0)}} $ports]
    }
    foreach {name pattern} {
        free {(?:FREERUN_FREQUENCY|drp_clock)} txRate TX_LINE_RATE rxRate RX_LINE_RATE
        txBits {TX_(?:USER_)?DATA_WIDTH} rxBits {RX_(?:USER_)?DATA_WIDTH}
    } {
        regexp -nocase "$pattern\\s+\\W(\[\\d.\]+)" [read_file $script] -> $name
    }
    in_scratch_folder folder {
        write_file bench.vhd [string map [list @SERIAL@ $serial {*}$clocks @FREE@ [expr {double($free)}] \
            @TX@ [expr {1e3 * $txRate / $txBits}] @RX@ [expr {1e3 * $rxRate / $rxBits}]] \
            [string map [list @WIZARD_PORTS@ $ports @WIZARD@ $wizard] [read_file $here/transceiver_bench.vhd]]]
        exec ghdl -i --std=08 {*}$files bench.vhd 2>@1
        exec ghdl -m --std=08 -Wno-binding transceiver_bench 2>@1
        set output [exec ghdl -r --std=08 transceiver_bench --ieee-asserts=disable 2>@1]
    }
    demand {[string match "*all came out*" $output]} $output
}

# The ports of a Verilog module as GHDL writes it, or as Icarus has elaborated it: direction, name and width.
proc judge::ghdl_ports {verilog module} {
    regexp -nocase "module $module\\s+\\((\[^)\]*)" $verilog -> header
    lsort [lmap {- direction left name} [regexp -all -inline {(\w+put|inout)\s+(?:\[(\d+):0\] )?(\w+)} $header] {
        list $name $direction [expr {$left eq {} ? 1 : $left + 1}]
    }]
}

proc judge::icarus_ports {program module} {
    regexp "\\.scope module, \"$module\" \"$module\"\[^\\n\]*\\n((?: \[^\\n\]*\\n)*)" $program -> scope
    lsort [lmap {- direction width name} [regexp -all -inline {\.port_info \d+ /(\w+) (\d+) "(\w+)"} $scope] {
        list $name [string tolower $direction] $width
    }]
}

# Runs one of the two project scripts for a language, and returns the project's files.
proc judge::project_files {folder script language} {
    in_standin [string map [list @SCRIPT@ [list $folder/$script] @LANGUAGE@ $language] {
        create_project -in_memory
        set_property TARGET_LANGUAGE @LANGUAGE@ [current_project]
        foreach time {first second} {
            set result [source -notrace @SCRIPT@]
            if {$result ne "0"} { error "The $time run returned $result." }
        }
        get_files
    }]
}

# Works on a copy, and adds stand-ins for the files that a wrapper generation doesn't make.
proc judge::versal_wrappers {output instance} {
    set output [file normalize $output]
    in_scratch_folder scratch {
        set folder "$scratch/my output"
        file copy $output $folder
        no_tag_left [glob -directory $folder *.vhd *.v *.tcl]
        set isRtl [expr {![file exists $folder/${instance}_core_dummy.v]}]
        foreach ending {wrapper_pinout.xdc core_wrapper.edf core_wrapper.xdc} {
            close [open $folder/${instance}_$ending a]
        }
        foreach {language extension} {VHDL vhd Verilog v} {
            set core [expr {$isRtl ? "core_wrapper.edf" : "core_dummy.$extension"}]
            set wanted [list gt_link.bd gt_link_wrapper.$extension gt_wrapper.$extension $core \
                wrapper.$extension wrapper_pinout.xdc]
            foreach script {non_project_mode_read_files.tcl project_mode_add_files.tcl} {
                if {$isRtl && $script eq "project_mode_add_files.tcl"} {
                    lappend wanted core_wrapper.xdc
                }
                set files [project_files $folder $script $language]
                set endings [lmap path $files {string range [file tail $path] [string length ${instance}_] end}]
                demand {[lsort $endings] eq [lsort $wanted]} "$script has read $endings."
            }
            set ports($language) [ports_in_$language $instance [lsearch -all -inline $files *.$extension]]
        }
    }
    demand {$ports(VHDL) eq $ports(Verilog)} "The ports differ:\n$ports(VHDL)\n$ports(Verilog)"
    return $ports(VHDL)
}

proc judge::ports_in_VHDL {instance files} {
    set top [lsearch -inline $files */${instance}_wrapper.vhd]
    set ordered [list {*}[lsearch -all -inline -not -exact $files $top] $top]
    exec ghdl -a --std=08 {*}$ordered 2>@1
    ghdl_ports [exec ghdl --synth --std=08 --out=verilog ${instance}_wrapper 2>@1] ${instance}_wrapper
}

# With -i the vendor's primitives may be missing. Icarus only warns of a port of another width.
proc judge::ports_in_Verilog {instance files} {
    set messages [exec iverilog -i -Wimplicit -s ${instance}_wrapper -o program {*}$files 2>@1]
    demand {$messages eq {}} $messages
    icarus_ports [read_file program] ${instance}_wrapper
}

if {[info script] eq $argv0} {
    puts [judge::[lindex $argv 0] {*}[lrange $argv 1 end]]
}
