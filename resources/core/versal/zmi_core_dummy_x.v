// Holds the place of the debug core until insert_ip_core.tcl puts the core there.

module <InstanceName>_core_dummy (
   input  wire gt_tx_clk_in,
   output wire [<LinkWidth>*<GtDataWidth>-1:0] gt_tx_data_out,
   output wire [<LinkWidth>*<c_TXDIFFCTRL_WIDTH>-1:0] gt_txdiffctrl_out,
   input  wire gt_rx_clk_in,
   input  wire gt_ready_in,
   input  wire [<GtRxDataWidth>-1:0] gt_rx_data_in
);
   assign gt_tx_data_out    = 0;
   assign gt_txdiffctrl_out = 0;
endmodule
