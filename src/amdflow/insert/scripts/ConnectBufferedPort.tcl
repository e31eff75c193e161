zmi_create cell <buffer> -reference <primitive>
zmi_create net <buffer>_net
connect_net -net {<buffer>_net} -objects [get_pins <buffer>/<portPin>]
connect_net -net {<buffer>_net} -objects [get_ports -filter { NAME =~ <port> }]
zmi_create net <port>_net
connect_net -net {<port>_net} -objects [get_pins <buffer>/<corePin>]
connect_net -net {<port>_net} -objects [get_nets <coreNet>]

