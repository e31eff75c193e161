zmi_create net <port>_net
connect_net -net {<port>_net} -objects [get_ports -filter { NAME =~ <port> }]
connect_net -net {<port>_net} -objects [get_nets <coreNet>]

