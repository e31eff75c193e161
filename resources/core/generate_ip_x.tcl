# Synthesises the debug core, and writes its netlist and constraints into the folder above this script's.
# Returns 0, or a text that begins with "ERROR:".

namespace eval zmi_build {
    variable part             {<part>}
    variable family           <family>
    variable transceiver      <transceiver_type>
    variable pll              <gt_pll_type>
    variable instance         <ip_instance_name>
    variable flow             <insert_mode>
    variable isStandard       <has_ip_type0>
    variable isExtendedWidth  <has_ip_type1>
    variable refClockPeriod   <gt_refclk_period>
    variable diagnose         <diagnostic_mode>
    variable keepMarkDebug    <keep_mark_debug>
    # A VIO for the transmit swing (asked for: <txdiffctrl_vio>) is no part of this core.

    variable sources [file dirname [file normalize [info script]]]
    variable output  [file dirname $sources]
    variable top     $instance[expr {$family eq "versal" ? "_core_wrapper" : "_wrapper"}]
}

# In the order of their analysis.
proc zmi_build::HdlFiles {} {
    variable family
    variable transceiver
    variable instance
    set files {
        zmi_base_pkg zmi_cfg_pkg zmi_gt_pkg
        zmi_sync zmi_capture_unit zmi_id_rom zmi_registers zmi_i2c_receiver zmi_top
    }
    switch -glob $family {
        7serie {
            lappend files 7serie/zmi_gt_family_pkg_$transceiver 7serie/zmi_qpll_pkg \
                7serie/zmi_shared_pll_$transceiver 7serie/zmi_gt_rx_tx_$transceiver \
                7serie/zmi_clock_divider 7serie/zmi_user_clock \
                7serie/zmi_gt_wrapper 7serie/zmi_core_wrapper 7serie/zmi_wrapper
        }
        ultrascale* {
            lappend files ultrascale/zmi_clock_buffer ultrascale/zmi_slow_clock \
                ultrascale/zmi_gt_wrapper ultrascale/zmi_core_wrapper ultrascale/zmi_wrapper
        }
        versal {
            lappend files versal/${instance}_core_wrapper
        }
    }
    return $files
}

proc zmi_build::AddSources {} {
    variable sources
    variable top
    foreach name [HdlFiles] {
        read_vhdl -vhdl2008 [list $sources/$name.vhd]
    }
    read_mem [list $sources/zmi_ipir.mem]
    set_property TOP $top [current_fileset]
}

proc zmi_build::AddConstraints {} {
    variable sources
    variable output
    variable family
    variable refClockPeriod
    read_xdc [list $sources/zmi_timing.xdc]
    if {[string match ultrascale* $family]} {
        read_xdc [list $sources/ultrascale/zmi_wrapper_x.xdc]
    }

    # The design brings its own clocks, so these stay out of the constraints that are written.
    if {$family eq "versal"} {
        set clocks $sources/versal/zmi1_gtusrclk.xdc
    } else {
        set clocks $output/impl/zmi_refclk.xdc
        set channel [open $clocks w]
        puts $channel "create_clock -period $refClockPeriod -name gt_refclk \[get_ports gt_RefClk_p\]"
        close $channel
    }
    read_xdc [list $clocks]
    set_property USED_IN_IMPLEMENTATION false [get_files [file tail $clocks]]
}

# On Versal the transceivers stand in the engineer's block design.
proc zmi_build::AddTransceivers {} {
    variable sources
    variable family
    variable transceiver
    switch -glob $family {
        7serie      { source $sources/zmi_${transceiver}7s.tcl }
        ultrascale* { source $sources/zmi_gt.tcl }
        versal      { return }
    }
    # Without a checkpoint of its own the IP becomes part of the netlist.
    set_property GENERATE_SYNTH_CHECKPOINT false [get_files zmi_gt.xci]
    generate_target all [get_ips zmi_gt]
}

proc zmi_build::Synthesise {} {
    set run [get_runs synth_1]
    # An ECO finds its register by its place in the hierarchy.
    set_property STEPS.SYNTH_DESIGN.ARGS.FLATTEN_HIERARCHY none $run
    set_property -name {STEPS.SYNTH_DESIGN.ARGS.MORE OPTIONS} -value {-mode out_of_context} -objects $run
    launch_runs synth_1 -jobs <maxThreads>
    catch {wait_on_run synth_1}
    if {[get_property PROGRESS $run] ne "100%"} {
        error "The synthesis ended with \"[get_property STATUS $run]\"."
    }
}

# Only a very slow link needs a register to make its free-running clock, and no tool looks through one.
proc zmi_build::DefineSlowClock {} {
    set register [get_cells -quiet -hierarchical slow_clk_reg]
    if {[llength $register]} {
        # It divides by more. Without a name of its own the clock can't meet that of another core.
        create_generated_clock -divide_by 8 -source [get_pins $register/C] [get_pins $register/Q]
    }
}

proc zmi_build::WriteResults {} {
    variable output
    variable top
    variable diagnose
    variable keepMarkDebug
    open_run synth_1
    DefineSlowClock
    set marked [get_nets -quiet -hierarchical -filter {MARK_DEBUG == 1}]
    if {!$keepMarkDebug && [llength $marked]} {
        set_property MARK_DEBUG false $marked
    }
    if {$diagnose} {
        report_utilization -hierarchical -file $output/${top}_utilization.rpt
    }
    write_edif -force $output/$top.edf
    write_xdc -force $output/$top.xdc
}

proc zmi_build::Run {} {
    foreach name {part transceiver pll instance flow isStandard isExtendedWidth output top} {
        variable $name
    }
    puts "Building $top for $part: $flow flow, $transceiver, PLL '$pll',\
          standard IP $isStandard, extended-width IP $isExtendedWidth."
    set_param general.maxThreads <maxThreads>
    create_project -force $instance $output/impl -part $part
    set failed [catch {
        set_property TARGET_LANGUAGE VHDL [current_project]
        AddSources
        AddConstraints
        AddTransceivers
        Synthesise
        WriteResults
    } message]
    close_project
    if {$failed} {
        return "ERROR: [regsub {^ERROR: *} $message {}]"
    }
    return 0
}

zmi_build::Run
