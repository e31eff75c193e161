# Links Vivado to Zembrel Ruvir Client. Source this file in Vivado's Tcl console, or from Vivado_init.tcl.
#
#   zembrel::open          what the button does: brings up the program, linked to this Vivado
#   zembrel::serve         serves the program until it closes the link; for -mode batch, and for a console
#                          that runs no events while it is idle
#   zembrel::close_server  ends the link

source -notrace [file join [file dirname [info script]] zembrel_messages.tcl]

namespace eval zembrel {
    variable title "Zembrel Ruvir Client"
    variable bundle [file dirname [file dirname [file normalize [info script]]]]
    variable server  ;# the listening socket, or nothing
    variable port
    variable strangers  ;# channel -> its last chance, the oldest first
    if {![info exists server]} { set server "" }
    if {![info exists strangers]} { set strangers {} }
}

# The server

proc zembrel::start_server {} {
    variable server
    variable port
    variable programKey
    variable toolKey
    if {$server ne ""} return

    set programKey [random_key]
    set toolKey [random_key]
    set listening [socket -server zembrel::accept -myaddr 127.0.0.1 0]
    set port [lindex [fconfigure $listening -sockname] 2]
    if {[catch write_key_file problem]} {
        close $listening
        error "The link's keys can't be stored: $problem"
    }
    set server $listening
}

proc zembrel::close_server {args} {
    variable server
    variable keyFile
    variable strangers
    if {$server eq ""} return
    foreach channel [dict keys $strangers] { drop $channel }
    detach
    catch {file delete $keyFile}
    close $server
    set server ""
}

proc zembrel::serve {} {
    variable server
    while {$server ne ""} { vwait zembrel::server }
}

proc zembrel::random_key {} {
    set source [::open /dev/urandom rb]
    binary scan [read $source 16] H* key
    close $source
    return $key
}

# Whoever can read this file may link, so that is the account alone, from the first moment.
proc zembrel::write_key_file {} {
    variable port
    variable programKey
    variable toolKey
    set folder [file join $::env(HOME) .zembrel links]
    exec mkdir -p -m 700 $folder
    file attributes $folder -permissions 0700
    variable keyFile [file join $folder [exec uname -n]-$port]
    file delete $keyFile
    set file [::open $keyFile {WRONLY CREAT EXCL} 0600]
    puts $file "$programKey\n$toolKey"
    close $file
}

# A connection is a stranger until it has sent the program's key. Anybody on this machine may connect, but has no
# hold on the link: a handful may wait, and the oldest makes room for the next.

proc zembrel::accept {channel address peerPort} {
    variable strangers
    variable said
    if {[dict size $strangers] == 10} { drop [lindex [dict keys $strangers] 0] }
    fconfigure $channel -translation binary -blocking 0
    set said($channel) ""
    dict set strangers $channel [after 5000 [list zembrel::read_key $channel 1]]
    fileevent $channel readable [list zembrel::read_key $channel 0]
}

proc zembrel::read_key {channel lastChance} {
    variable program
    variable running
    variable programKey
    variable toolKey
    variable said
    set missing [expr {[string length "$programKey\n"] - [string length $said($channel)]}]
    if {[catch {read $channel $missing} more] || [eof $channel]} { return [drop $channel] }
    append said($channel) $more
    if {[string length $more] < $missing && ![string match *\n* $more] && !$lastChance} return
    if {$said($channel) ne "$programKey\n"} { return [drop $channel] }
    # A program that went while its command runs hasn't been missed yet.
    if {$running && ![receive]} { detach }
    if {$program ne ""} { return [drop $channel] }

    forget $channel
    attach $channel {}
    if {[catch {puts $channel $toolKey; flush $channel}]} { detach }
}

proc zembrel::forget {channel} {
    variable strangers
    variable said
    after cancel [dict get $strangers $channel]
    dict unset strangers $channel
    unset said($channel)
}

proc zembrel::drop {channel} {
    forget $channel
    catch {close $channel}
    return
}

# The button

# Vivado's own libraries aren't those that our programs were built with.
proc zembrel::command_line {path args} {
    variable bundle
    list env -u LD_LIBRARY_PATH [file join $bundle $path] {*}$args
}

proc zembrel::open {} {
    variable port
    variable offer
    start_server
    if {[info exists offer]} return
    # Through a pipe: exec would block the server that a running program is about to reach.
    set offer [::open |[command_line Helpers/ZembrelOffer $port] r]
    fileevent $offer readable zembrel::offer_answered
    return
}

proc zembrel::offer_answered {} {
    variable offer
    variable program
    variable server
    variable port
    set answer [gets $offer]
    catch {close $offer}
    unset offer
    if {$answer eq "yes" || $program ne "" || $server eq ""} return
    exec {*}[command_line bin/ZembrelDashboard -ip_addr 127.0.0.1 -port_nr $port] < /dev/null > /dev/null &
}

proc zembrel::install {} {
    variable title
    variable bundle
    variable port
    start_server
    trace remove execution exit enter zembrel::close_server
    trace add execution exit enter zembrel::close_server

    # Both fail without a GUI. Vivado remembers a button, which may be that of another installation.
    catch {remove_gui_custom_commands -quiet zembrel}
    catch {create_gui_custom_command -name zembrel -menu_name $title -command zembrel::open -show_on_toolbar}
    puts "$title links to this Vivado by its button, by zembrel::open, or with:"
    puts "  \"[file join $bundle bin ZembrelDashboard]\" -ip_addr 127.0.0.1 -port_nr $port"
}

zembrel::install
