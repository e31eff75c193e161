# Projects, their files and their open design. A project that is created while another is open hides that one
# until it is closed.

kind project {TARGET_LANGUAGE PART DEFAULT_LIB SOURCE_MGMT_MODE}
kind fileset {TOP DESIGN_MODE}
kind design
kind file {FILE_TYPE USED_IN USED_IN_SYNTHESIS USED_IN_IMPLEMENTATION SCOPED_TO_REF PROCESSING_ORDER
           GENERATE_SYNTH_CHECKPOINT SYNTH_CHECKPOINT_MODE}

variable hiddenProjects {}
variable fileTypes {.vhd VHDL .v Verilog .xdc XDC .edf EDIF .mem {Memory File} .xci IP .bd {Block Designs}}

proc ProjectName {} {
    lindex [Members project] 0
}

proc ProjectProperty {key} {
    Stored project [ProjectName] $key
}

# As <project>.srcs or <project>.runs.
proc ProjectFolder {ending} {
    file join [ProjectProperty DIRECTORY] [ProjectName].$ending
}

proc PlaceProject {name folder force} {
    file mkdir $folder
    WriteFile [file join $folder $name.xpr] "A project of the stand-in." $force
}

command create_project {-part= -in_memory -force} {{name project_1} {folder .}} {
    variable hiddenProjects
    if {![regexp {^[\w-]*$} [Option part]]} {
        Fail "There is no part '$opt(part)'."
    }
    if {!$opt(in_memory)} {
        PlaceProject $name $folder $opt(force)
    }
    lappend hiddenProjects [Snapshot]
    Restore {}
    Add project $name [list PART [Option part] DIRECTORY [file normalize $folder] TARGET_LANGUAGE Verilog]
    Add fileset sources_1
    Add fileset constrs_1
    AddRun synth_1 synthesis
    AddRun impl_1 implementation
    Result project [list $name]
}

project_command save_project_as {-force} {name {folder .}} {
    PlaceProject $name $folder $opt(force)
    set properties [dict replace $db::project([ProjectName]) DIRECTORY [file normalize $folder]]
    Clear project
    Result project [list [Add project $name $properties]]
}

project_command close_project {} {} {
    variable hiddenProjects
    Restore [lindex $hiddenProjects end]
    set hiddenProjects [lrange $hiddenProjects 0 end-1]
    return
}

project_command current_project {} {} {
    Result project [Members project]
}

command get_projects $queryOptions args {
    Answer project [Find project $args]
}

project_command current_fileset {-constrset} {} {
    Result fileset [expr {$opt(constrset) ? "constrs_1" : "sources_1"}]
}

query project fileset

# Files

# Like the real tool, this takes a list: a path with a blank has to be wrapped as one.
proc FileList {text} {
    if {[llength [Words $text]] == 0} {
        Fail "A file is expected."
    }
    lmap path [Words $text] {NeedFile $path}
}

proc AddFile {path fileset {type {}}} {
    variable fileTypes
    if {![dict exists $fileTypes [file extension $path]]} {
        set type Unknown
    } elseif {$type eq {}} {
        set type [dict get $fileTypes [file extension $path]]
    }
    if {[Exists file $path]} {
        Warn "The file '$path' is in the project already."
        return $path
    }
    Add file $path [list FILE_TYPE $type FILESET $fileset USED_IN_SYNTHESIS 1 USED_IN_IMPLEMENTATION 1]
}

project_command add_files {-fileset= -norecurse} {files} {
    set fileset [One fileset [Option fileset sources_1]]
    Result file [lmap path [FileList $files] {AddFile $path $fileset}]
}

project_command remove_files {-fileset=} {files} {
    foreach path [Names file $files] {
        Remove file $path
    }
}

# The commands that read a source start a project in memory when none is open.
proc ReadSources {files {type {}}} {
    if {![array size db::project]} {
        create_project -in_memory
    }
    Result file [lmap path [FileList $files] {AddFile $path sources_1 $type}]
}

command read_vhdl {-vhdl2008} {files} {
    ReadSources $files [expr {$opt(vhdl2008) ? "VHDL 2008" : "VHDL"}]
}

foreach reader {read_verilog read_edif read_mem} {
    command $reader {} {files} {ReadSources $files}
}

query project file
relation fileset file {
    lmap path [Members file] {if {[Stored file $path FILESET] eq $name} {set path} else continue}
}

# The design

proc OpenDesign {name top} {
    if {[array size db::design]} {
        close_design
    }
    Add design $name [list TOP $top PART [ProjectProperty PART]]
    Result design [list $name]
}

# Opens an empty netlist, which a design's script then builds.
project_command link_design {-name= -top=} {} {
    OpenDesign [Option name netlist_1] [Required top]
}

project_command open_io_design {-name=} {} {
    if {[Stored fileset sources_1 DESIGN_MODE] ne "PinPlanning"} {
        Fail "'open_io_design' needs the design mode PinPlanning."
    }
    OpenDesign [Option name io_1] {}
}

design_command close_design {} {} {
    Clear design cell net pin port netAt ends netTypes package_pin site clock constraints selected
    Clear bel unplaced slotDrivers
    EnterInstance {}
}

command current_design {} {} {
    Found design [Members design]
}

command get_designs $queryOptions args {
    Answer design [Find design $args]
}

design_command report_utilization {-file= -hierarchical} {} {
    WriteFile [Required file] "Cells: [array size db::cell]\nNets: [array size db::net]"
    return
}
