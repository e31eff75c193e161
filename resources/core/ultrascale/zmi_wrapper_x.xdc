# The transceivers take the transmit swing without a clock.
set_false_path -through [get_ports {gt_txdiffctrl_in[*] gt_txdiffctrl_ovrd}]
