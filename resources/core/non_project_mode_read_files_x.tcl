# Reads the debug core's wrapper into a session without a project, before `synth_design`. The working directory
# stays as it is. Returns 0, or the result of generate_gt_link_bd.tcl.

apply {{top flow folder} {
    set result [source -notrace $folder/generate_gt_link_bd.tcl]
    if {$result != 0} {
        return $result
    }
    set extension $zmi_link::extension
    set readers {.v read_verilog .vhd read_vhdl .edf read_edif .xdc read_xdc}

    [dict get $readers .$extension] [list [zmi_link::WrapperFile]]
    set design [get_files ${top}_gt_link.bd]
    set_property SYNTH_CHECKPOINT_MODE None $design
    generate_target all $design

    set core [expr {$flow eq "rtl" ? "core_wrapper.edf" : "core_dummy.$extension"}]
    foreach ending [list wrapper.$extension gt_wrapper.$extension $core wrapper_pinout.xdc] {
        set path $folder/${top}_$ending
        if {[file exists $path]} {
            [dict get $readers [file extension $path]] [list $path]
        } else {
            puts "CRITICAL WARNING: $path is missing."
        }
    }
    if {$flow eq "rtl"} {
        puts "NOTE: After the synthesis and before the placement, read the core's constraints:"
        puts "   [list read_xdc -ref ${top}_core_wrapper [list $folder/${top}_core_wrapper.xdc]]"
    }
    return 0
}} <InstanceName> <MODE> [file dirname [file normalize [info script]]]
