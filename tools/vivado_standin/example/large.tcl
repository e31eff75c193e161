# Sourced after a design: adds the cell `u_big` with 100,000 nets, half of them bits of buses.
example::module u_big big_block
for {set i 0} {$i < 500} {incr i} {
    create_net -from 0 -to 99 u_big/word_$i
    create_net [lmap bit [example::bits u_big/flag_$i 100] {string map {[ _ ] {}} $bit}]
}
