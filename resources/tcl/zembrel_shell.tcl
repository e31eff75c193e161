# Makes the vendor tool a batch shell of the program: it runs the program's commands until the connection ends.
#
# The program writes this behind zembrel_messages.tcl into a private folder. Port and keys stand in a file
# beside it, since the tool echoes the lines of a script.

proc zembrel::run_shell {folder} {
    variable shellEnded
    set file [::open [file join $folder link]]
    lassign [read $file] port programKey toolKey
    close $file

    set channel [socket 127.0.0.1 $port]
    fconfigure $channel -translation binary
    puts $channel $toolKey
    flush $channel
    # Had the program ended meanwhile, somebody else could be listening there.
    if {[read $channel [string length "$programKey\n"]] ne "$programKey\n"} {
        error "Whoever listens on port $port doesn't know the key."
    }
    attach $channel {set zembrel::shellEnded 1}
    vwait zembrel::shellEnded
}

if {[catch {zembrel::run_shell [file dirname [info script]]} problem]} {
    puts "ERROR: $problem"
    exit 1
}
exit 0
