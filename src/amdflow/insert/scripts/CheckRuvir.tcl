
#
# Check probes
#

puts "Validating probes..."
current_instance
<CheckNets>
#
# Check clocks
#
<CheckClocks>
puts "Probes validation done."

#
# Check that the core has a place
#

<FindPlace>
return 0
