# Writes a device database with every part that is installed in your Vivado. Source it in the Tcl console while no
# project is open:
#
#   source export_fpga_db.tcl
#
# Then copy the file Fpga.db, which appears in the console's current folder, to your settings (docs/setting-up.md).
# Each device is opened once in each of its packages, which takes hours for a full installation.

namespace eval fpga_db {
    # An archive whose entries are packed by gzip: its output, without header and trailer, is what a zip entry holds.
    variable archive    ;# the open file
    variable directory  ;# the list of entries that ends the archive
    variable entryCount
}

proc fpga_db::Pack {text} {
    set plain [open Fpga.db.text wb]
    puts -nonewline $plain [encoding convertto utf-8 $text]
    close $plain
    set packer [open "|gzip -nc Fpga.db.text" rb]
    set packed [read $packer]
    close $packer
    file delete Fpga.db.text
    return $packed
}

proc fpga_db::AddEntry {name packed} {
    variable archive
    variable directory
    variable entryCount
    set data [string range $packed 10 end-8]
    binary scan [string range $packed end-7 end] a4a4 checksum plainSize
    # Version 2.0, no flags, deflated, 1 January 1980.
    set facts [binary format sssssa4ia4ss 20 0 8 0 33 $checksum [string length $data] $plainSize \
        [string length $name] 0]
    append directory "PK\x01\x02" [binary format s 20] $facts \
        [binary format sssii 0 0 0 0 [tell $archive]] $name
    puts -nonewline $archive "PK\x03\x04$facts$name$data"
    incr entryCount
}

proc fpga_db::EndArchive {} {
    variable archive
    variable directory
    variable entryCount
    set start [tell $archive]
    puts -nonewline $archive $directory
    puts -nonewline $archive "PK\x05\x06"
    puts -nonewline $archive [binary format ssssiis 0 0 $entryCount $entryCount [string length $directory] $start 0]
    close $archive
}

proc fpga_db::Element {name attributes} {
    set text "<$name"
    foreach {key value} $attributes {
        append text " $key=\"[string map {& &amp; < &lt; > &gt; \" &quot;} $value]\""
    }
    return "$text/>\n"
}

# The attributes that make a pin a transceiver pin. GTZ transceivers and those of the processors have no model.
proc fpga_db::TransceiverRole {name} {
    if {[regexp {^(?:MGT[A-Y]|GT[A-Z]+_)([TR]X)([PN])([0-3])_} $name -> direction polarity index]} {
        set type [expr {$direction eq "RX"}]
    } elseif {[regexp {^(?:MGT|GT[A-Z]+_)REFCLK([01])([PN])_} $name -> index polarity]
            || [regexp {^(?:MGT|GT[A-Z]+_)REFCLK([PN])([01])_} $name -> polarity index]} {
        set type 2
    } else {
        return {}
    }
    return [list Polarity [expr {$polarity eq "N"}] MgtPinIndex $index MgtPinType $type]
}

# The pins of the open device that carry signals of a design, and the transceiver types among them.
proc fpga_db::ReadPins {} {
    set severalDies [expr {[llength [get_slrs]] > 1}]
    set text "<Fpga>\n"
    set tileTypes {}
    foreach pin [get_package_pins] {
        set name [get_property PIN_FUNC $pin]
        if {![regexp {^(?:IO_|MGT.*(?:[TR]X|REFCLK)|GT[A-Z]+_.*(?:[TR]X|REFCLK))} $name]} {
            continue
        }
        set bank [get_property BANK $pin]
        if {![info exists slrs($bank)]} {
            set slrs($bank) [expr {$severalDies ? [get_slrs -of_objects [get_sites -of_objects $pin]] : ""}]
            set types($bank) [get_property -quiet BANK_TYPE [get_iobanks -quiet $bank]]
        }
        append text [Element Pin [concat \
            [list Name $name Location [get_property NAME $pin] Bank $bank SLR $slrs($bank) IoType $types($bank)] \
            [TransceiverRole $name]]]
        if {[regexp {^M?(GT[A-Z]+)_?[TR]X[PN]} $name -> type]} {
            lappend tileTypes $type
        }
    }
    return [list "$text</Fpga>\n" [lsort -unique $tileTypes]]
}

proc fpga_db::Export {} {
    variable archive [open Fpga.db.new wb]
    variable directory ""
    variable entryCount 0

    # The speed grades of a device share its pins.
    foreach part [get_parts] {
        if {![string match *spartan7* [get_property FAMILY $part]]} {
            lappend grades([list [get_property DEVICE $part] [get_property PACKAGE $part]]) $part
        }
    }

    set done 0
    foreach case [lsort [array names grades]] {
        lassign $case device package
        puts "Device [incr done] of [array size grades]: $device in $package"
        if {[catch {
            link_design -part [lindex $grades($case) 0]
            lassign [ReadPins] pins tileTypes
            close_project
        } reason]} {
            puts "It is left out: $reason"
            catch {close_project}
            continue
        }
        set packed [Pack $pins]
        foreach part [lsort $grades($case)] {
            set name [get_property NAME $part]
            AddEntry $name.xml $packed
            append parts([get_property FAMILY $part]) [Element Fpga [list Device $device Package $package \
                SpeedGrade [get_property SPEED $part] TileType [join $tileTypes] Part $name]]
        }
    }

    set index "<FpgaDb>\n"
    foreach family [lsort [array names parts]] {
        append index "<Family Name=\"$family\">\n$parts($family)</Family>\n"
    }
    AddEntry FpgaDb.xml [Pack "$index</FpgaDb>\n"]
    EndArchive
    file rename -force Fpga.db.new Fpga.db
    puts "The database is ready: [file normalize Fpga.db]"
}

fpga_db::Export
