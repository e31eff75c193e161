# Creates the wizard's IP for one GTX or GTH lane of a 7-series part. generate_ip.tcl sources this.

create_ip -name gtwizard -vendor xilinx.com -library ip -module_name zmi_gt
set_property -dict {
    CONFIG.gt_val_tx_pll              {<TX_PLL_TYPE>}
    CONFIG.gt_val_rx_pll              {<RX_PLL_TYPE>}
    CONFIG.gt0_val_tx_line_rate       {<TX_LINE_RATE>}
    CONFIG.gt0_val_tx_reference_clock {<TX_REFCLK_FREQUENCY>}
    CONFIG.gt0_val_tx_data_width      {<TX_USER_DATA_WIDTH>}
    CONFIG.gt0_val_rx_line_rate       {<RX_LINE_RATE>}
    CONFIG.gt0_val_rx_reference_clock {<RX_REFCLK_FREQUENCY>}
    CONFIG.gt0_val_rx_data_width      {<RX_USER_DATA_WIDTH>}
    CONFIG.gt0_val_drp_clock          {<FREERUN_FREQUENCY>}
    CONFIG.gt0_val_cpll_txout_div     {<TX_OUT_DIV>}
    CONFIG.gt0_val_cpll_rxout_div     {<RX_OUT_DIV>}
    CONFIG.gt0_val_dfe_mode           {<RX_EQ_MODE>}
} [get_ips zmi_gt]

# The quad's PLL has other dividers, and stands in zmi_shared_pll.
if {"<TX_PLL_TYPE>" eq "CPLL"} {
    set_property -dict {
        CONFIG.gt0_val_cpll_fbdiv      {<CPLL_FBDIV>}
        CONFIG.gt0_val_cpll_fbdiv_45   {<CPLL_FBDIV_45>}
        CONFIG.gt0_val_cpll_refclk_div {<CPLL_REFCLK_DIV>}
    } [get_ips zmi_gt]
}
