# What the live link and the batch shell share: taking commands from the program, and answering them.
#
# After the keys, all that crosses a connection are messages: a line with a running number and a byte count,
# then that many bytes of UTF-8. Each command is answered under its number. Plain Tcl 8.5, without packages.

namespace eval zembrel {
    variable program  ;# the connection to the program, or nothing
    variable running  ;# whether one of its commands is
    if {![info exists program]} { set program "" }
    if {![info exists running]} { set running 0 }
}

# From now on the commands that come over this connection are run. The script runs when it has ended.
proc zembrel::attach {channel whenEnded} {
    variable program $channel
    variable received ""
    variable afterDetach $whenEnded
    # A reply in one piece: a short rest would wait for the acknowledgement of its beginning.
    fconfigure $channel -translation binary -blocking 0 -buffering full -buffersize 1000000
    fileevent $channel readable zembrel::run_commands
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

# A command may run events itself, and so lead here again; the next one must wait all the same.
proc zembrel::run_commands {} {
    variable program
    variable running
    fileevent $program readable {}
    if {$running} return
    set running 1
    while {$program ne ""} {
        set channel $program
        set alive [receive]
        if {[next_command number command]} {
            set reply [reply_to $command]
            if {$program eq $channel} { catch {answer $channel $number $reply} }
        } elseif {$alive} {
            fileevent $channel readable zembrel::run_commands
            break
        } else {
            detach
        }
    }
    set running 0
}

# Takes the first command from what has been received. False when there is no whole one.
proc zembrel::next_command {numberName commandName} {
    variable received
    upvar 1 $numberName number $commandName command
    if {![regexp {^(\d+) (\d+)\n} [string range $received 0 63] head number size]} { return 0 }
    set first [string length $head]
    set next [expr {$first + $size}]
    if {[string length $received] < $next} { return 0 }
    set command [encoding convertfrom utf-8 [string range $received $first [expr {$next - 1}]]]
    set received [string range $received $next end]
    return 1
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
