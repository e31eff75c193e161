
#
# Connecting the I2C interface
#

puts "Connecting the I2C interface..."
zmi_create port <core>_SCL -direction IN
zmi_create cell <core>_SCL_ibuf -reference IBUF
zmi_create net <core>_SCL_ibuf_net
connect_net -net {<core>_SCL_ibuf_net} -objects [get_ports -filter { NAME =~ <core>_SCL }]
connect_net -net {<core>_SCL_ibuf_net} -objects [get_pins <core>_SCL_ibuf/I]
zmi_create net <core>_SCL_net
connect_net -net {<core>_SCL_net} -objects [get_pins <core>_SCL_ibuf/O]
connect_net -net {<core>_SCL_net} -objects [get_nets <core>/SCL]

zmi_create port <core>_SDA -direction INOUT
zmi_create net <core>_SDA_net
connect_net -hier -net {<core>_SDA_net} -objects [get_nets <core>/SDA]
connect_net -hier -net {<core>_SDA_net} -objects [get_ports -filter { NAME =~ <core>_SDA }]
puts "I2C interface connected."
