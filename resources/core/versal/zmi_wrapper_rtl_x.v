// The debug core <InstanceName> with its transceivers, to be instantiated in the design. The parameters tell what the
// core's netlist was built for; they can't be changed.

module <EntityName> #(
   parameter LANES      = <LinkWidth>,
   parameter SWING_BITS = <c_TXDIFFCTRL_WIDTH>,
   parameter RX_BITS    = <GtRxDataWidth>,
   parameter TX_BITS    = <GtDataWidth>
) (
<TriggerAndDataEntity>
<CrossTriggerEntity>
   // <Versal GTY only>
   input  wire      [19:0] gt_txdiffctrl_in,
   input  wire             gt_txdiffctrl_ovrd,
   // </Versal GTY only>
   input  wire             gt_RefClk_p,
   input  wire             gt_RefClk_n,
   output wire [LANES-1:0] gt_TX_p,
   output wire [LANES-1:0] gt_TX_n,
   input  wire             gt_RX_p,
   input  wire             gt_RX_n
);
   // <Versal GTM only>
   wire [19:0] gt_txdiffctrl_in   = 20'b0;
   wire        gt_txdiffctrl_ovrd = 1'b0;
   // </Versal GTM only>
   wire                        tx_clk, rx_clk, ready;
   wire    [LANES*TX_BITS-1:0] tx_data;
   wire          [RX_BITS-1:0] rx_data;
   wire [LANES*SWING_BITS-1:0] core_swings;

   <InstanceName>_gt_wrapper i_zmi_top_gt (
      .gtrefclkp_in(gt_RefClk_p),
      .gtrefclkn_in(gt_RefClk_n),
      .gttxp_out(gt_TX_p),
      .gttxn_out(gt_TX_n),
      .gtrxp_in(gt_RX_p),
      .gtrxn_in(gt_RX_n),
      .swings_in(gt_txdiffctrl_in),
      .swing_override_in(gt_txdiffctrl_ovrd),
      .gt_tx_clk_out(tx_clk),
      .gt_tx_data_in(tx_data),
      .gt_txdiffctrl_in(core_swings),
      .gt_rx_clk_out(rx_clk),
      .gt_ready_out(ready),
      .gt_rx_data_out(rx_data));

   <InstanceName>_core_wrapper i_zmi_top_core (
<TriggerAndDataInstance>
<CrossTriggerInstance>
      .SCL(1'b1),
      .SDA(),
      .gt_tx_clk_in(tx_clk),
      .gt_tx_data_out(tx_data),
      .gt_txdiffctrl_out(core_swings),
      .gt_rx_clk_in(rx_clk),
      .gt_ready_in(ready),
      .gt_rx_data_in(rx_data));
endmodule

// Filled by the netlist <InstanceName>_core_wrapper.edf.
module <InstanceName>_core_wrapper (
<TriggerAndDataComponent>
<CrossTriggerComponent>
   input  wire SCL,
   inout  wire SDA,
   input  wire gt_tx_clk_in,
   output wire [<LinkWidth>*<GtDataWidth>-1:0] gt_tx_data_out,
   output wire [<LinkWidth>*<c_TXDIFFCTRL_WIDTH>-1:0] gt_txdiffctrl_out,
   input  wire gt_rx_clk_in,
   input  wire gt_ready_in,
   input  wire [<GtRxDataWidth>-1:0] gt_rx_data_in
);
endmodule
