# What the live link and the batch shell share: taking commands from the program, and answering them.
#
# After the keys, all that crosses a connection are messages: a line with a running number and a byte count,
# then that many bytes of UTF-8. Each command is answered under its number. Plain Tcl 8.5, without packages.

namespace eval zembrel {
    variable program  ;# the connection to the program, or nothing
    if {![info exists program]} { set program "" }
}

# From now on the commands that come over this connection are run. The script runs when it has ended.
proc zembrel::attach {channel whenEnded} {
    variable program $channel
    variable received ""
    variable afterDetach $whenEnded
    # A reply in one piece: a short rest would wait for the acknowledgement of its beginning.
    fconfigure $channel -translation binary -blocking 0 -buffering full -buffersize 1000000
    fileevent $channel readable [list zembrel::run_commands $channel]
}

proc zembrel::detach {} {
    variable program
    variable afterDetach
    if {$program eq ""} return
    catch {close $program}
    set program ""
    uplevel #0 $afterDetach
}

# Takes in what has arrived. False when nothing more will.
proc zembrel::receive {} {
    variable program
    variable received
    expr {![catch {append received [read $program]}] && ![eof $program]}
}

proc zembrel::run_commands {channel} {
    variable program
    variable received
    # A command may run events itself; the next one must wait all the same.
    fileevent $channel readable {}
    set alive [receive]
    while {$program eq $channel && [regexp {^(\d+) (\d+)\n} [string range $received 0 63] head number size]} {
        set first [string length $head]
        set next [expr {$first + $size}]
        if {[string length $received] < $next} break
        set command [encoding convertfrom utf-8 [string range $received $first [expr {$next - 1}]]]
        set received [string range $received $next end]
        set reply [reply_to $command]
        if {$program eq $channel} { catch {answer $channel $number $reply} }
    }
    if {$program ne $channel} return
    if {$alive} {
        fileevent $channel readable [list zembrel::run_commands $channel]
    } else {
        detach
    }
}

proc zembrel::reply_to {command} {
    if {$command eq "close_server"} { set command zembrel::close_server }
    # Inside a procedure, so that a "return" in the command gives its value.
    if {[catch {apply {{command} {uplevel #0 $command}} $command} reply] && ![string match ERROR:* $reply]} {
        set reply "ERROR: $reply"
    }
    # What the command has printed comes before its reply.
    catch {flush stdout}
    return $reply
}

proc zembrel::answer {channel number reply} {
    set bytes [encoding convertto utf-8 $reply]
    fconfigure $channel -blocking 1
    catch {
        puts -nonewline $channel "$number [string length $bytes]\n"
        puts -nonewline $channel $bytes
        flush $channel
    }
    fconfigure $channel -blocking 0
}
