# Creates a VIO that can drive gt_txdiffctrl_ovrd and the four lanes of gt_txdiffctrl_in. The core has none itself.

create_ip -name vio -vendor xilinx.com -library ip -module_name vio_txdiffctrl
set_property -dict {
    CONFIG.C_NUM_PROBE_IN         0
    CONFIG.C_EN_PROBE_IN_ACTIVITY 0
    CONFIG.C_NUM_PROBE_OUT        5
    CONFIG.C_PROBE_OUT0_WIDTH     1
    CONFIG.C_PROBE_OUT1_WIDTH     5
    CONFIG.C_PROBE_OUT2_WIDTH     5
    CONFIG.C_PROBE_OUT3_WIDTH     5
    CONFIG.C_PROBE_OUT4_WIDTH     5
} [get_ips vio_txdiffctrl]
