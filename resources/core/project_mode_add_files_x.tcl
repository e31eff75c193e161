# Adds the debug core's wrapper to the open project, in the place of files of the same names.
# Returns 0, 1 when a file is missing, or the result of generate_gt_link_bd.tcl.

apply {{top flow folder} {
    set result [source -notrace $folder/generate_gt_link_bd.tcl]
    if {$result != 0} {
        return $result
    }
    set extension $zmi_link::extension
    set endings [list wrapper.$extension gt_wrapper.$extension wrapper_pinout.xdc]
    if {$flow eq "rtl"} {
        lappend endings core_wrapper.edf core_wrapper.xdc
    } else {
        lappend endings core_dummy.$extension
    }
    set paths [list [zmi_link::WrapperFile]]
    foreach ending $endings {
        lappend paths $folder/${top}_$ending
    }

    foreach path $paths {
        if {![file exists $path]} {
            puts "ERROR: $path is missing."
            set result 1
            continue
        }
        set old [get_files -quiet [file tail $path]]
        if {[llength $old]} {
            remove_files $old
        }
        set fileset [expr {[file extension $path] eq ".xdc" ? [current_fileset -constrset] : [current_fileset]}]
        set added [add_files -norecurse -fileset $fileset [list $path]]
        if {[file tail $path] eq "${top}_core_wrapper.xdc"} {
            set_property -dict [list USED_IN_SYNTHESIS false SCOPED_TO_REF ${top}_core_wrapper] $added
        }
    }
    return $result
}} <InstanceName> <MODE> [file dirname [file normalize [info script]]]
