# For the synthesis of the core alone. In the design these clocks come from the transceivers.
create_clock -period <txusrclk> -name gt_tx_clk [get_ports gt_tx_clk_in]
create_clock -period <rxusrclk> -name gt_rx_clk [get_ports gt_rx_clk_in]
