// The transceivers of <InstanceName>: their clocks, and the block design that generate_gt_link_bd.tcl builds.
// Only the ports towards the core begin with "gt_": the insertion joins those to the core.

module <InstanceName>_gt_wrapper #(
   parameter LANES      = <LinkWidth>,
   parameter SWING_BITS = <c_TXDIFFCTRL_WIDTH>,
   parameter RX_BITS    = <GtRxDataWidth>,
   parameter TX_BITS    = <GtDataWidth>
) (
   input  wire                        gtrefclkp_in,
   input  wire                        gtrefclkn_in,
   output wire            [LANES-1:0] gttxp_out,
   output wire            [LANES-1:0] gttxn_out,
   input  wire                        gtrxp_in,
   input  wire                        gtrxn_in,
   input  wire                 [19:0] swings_in,
   input  wire                        swing_override_in,
   output wire                        gt_tx_clk_out,
   input  wire    [LANES*TX_BITS-1:0] gt_tx_data_in,
   input  wire [LANES*SWING_BITS-1:0] gt_txdiffctrl_in,
   output wire                        gt_rx_clk_out,
   output wire                        gt_ready_out,
   output wire          [RX_BITS-1:0] gt_rx_data_out
);
   localparam LANE_BITS = <GtInterfaceBits>;
   localparam RATIO = <ClkDivRatio>;
   localparam [2:0] DIV = RATIO > 8 ? 7 : RATIO - 1;  // the buffer divides by 8 at most

   wire                  ref_clk, ref_clk_odiv2, free_clk;
   wire            [3:0] GT_Serial_gtx_p, GT_Serial_gtx_n, GT_Serial_grx_p, GT_Serial_grx_n;
   wire  [LANE_BITS-1:0] tx_data [0:LANES-1];
   wire  [LANE_BITS-1:0] rx_data [0:LANES-1];
   wire [SWING_BITS-1:0] swings  [0:LANES-1];

   <IBUFDS_TYPE> #(.REFCLK_HROW_CK_SEL(<RefClkDivRatio> - 1)) i_ref_clk (
      .I(gtrefclkp_in), .IB(gtrefclkn_in), .CEB(1'b0), .O(ref_clk), .ODIV2(ref_clk_odiv2));
   BUFG_GT #(.SIM_DEVICE(<DeviceFamily>)) i_free_clk (
      .I(ref_clk_odiv2), .CE(1'b1), .CEMASK(1'b0), .CLR(1'b0), .CLRMASK(1'b0), .DIV(DIV), .O(free_clk));

   genvar i;
   generate
      for (i = 0; i < LANES; i = i + 1) begin : g_lane
         assign tx_data[i] = gt_tx_data_in[i*TX_BITS +: TX_BITS];
         assign swings[i] =
            swing_override_in ? swings_in[5*i +: SWING_BITS] : gt_txdiffctrl_in[i*SWING_BITS +: SWING_BITS];
      end
   endgenerate

   // The block design gives the receiving lane the number 0; the other receivers are powered down.
   assign gt_rx_data_out = rx_data[0][RX_BITS-1:0];

   <InstanceName>_gt_link_wrapper i_link (
      // <with_channel_0>
      .ch0_txdata(tx_data[0]),
      .ch0_txdiffctrl(swings[0]),
      .ch0_rxdata(rx_data[0]),
      .ch0_rxpd(2'b00),
      .ch0_rxpolarity(1'b0),
      // </with_channel_0>
      // <with_channel_1>
      .ch1_txdata(tx_data[1]),
      .ch1_txdiffctrl(swings[1]),
      .ch1_rxdata(rx_data[1]),
      .ch1_rxpd(2'b11),
      .ch1_rxpolarity(1'b0),
      // </with_channel_1>
      // <with_channel_2>
      .ch2_txdata(tx_data[2]),
      .ch2_txdiffctrl(swings[2]),
      .ch2_rxdata(rx_data[2]),
      .ch2_rxpd(2'b11),
      .ch2_rxpolarity(1'b0),
      // </with_channel_2>
      // <with_channel_3>
      .ch3_txdata(tx_data[3]),
      .ch3_txdiffctrl(swings[3]),
      .ch3_rxdata(rx_data[3]),
      .ch3_rxpd(2'b11),
      .ch3_rxpolarity(1'b0),
      // </with_channel_3>
      .GT_Serial_gtx_p(GT_Serial_gtx_p),
      .GT_Serial_gtx_n(GT_Serial_gtx_n),
      .GT_Serial_grx_p(GT_Serial_grx_p),
      .GT_Serial_grx_n(GT_Serial_grx_n),
      .ref_clk(ref_clk),
      .free_clk(free_clk),
      .reset(1'b0),
      .rate_sel(4'b0000),
      .tx_clk(gt_tx_clk_out),
      .rx_clk(gt_rx_clk_out),
      .rx_reset_done(gt_ready_out));

<TransceiverChannelMapping>
endmodule
