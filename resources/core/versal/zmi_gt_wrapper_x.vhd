-- The transceivers of <InstanceName>: their clocks, and the block design that generate_gt_link_bd.tcl builds.
-- Only the ports towards the core begin with "gt_": the insertion joins those to the core.

library ieee;
use ieee.std_logic_1164.all;
use ieee.numeric_std.all;

entity <InstanceName>_gt_wrapper is
   generic (
      g_lanes      : positive := <LinkWidth>;
      g_swing_bits : positive := <c_TXDIFFCTRL_WIDTH>;
      g_rx_bits    : positive := <GtRxDataWidth>;
      g_tx_bits    : positive := <GtDataWidth>);
   port (
      gtrefclkp_in      : in  std_logic;
      gtrefclkn_in      : in  std_logic;
      gttxp_out         : out std_logic_vector(g_lanes - 1 downto 0);
      gttxn_out         : out std_logic_vector(g_lanes - 1 downto 0);
      gtrxp_in          : in  std_logic;
      gtrxn_in          : in  std_logic;
      swings_in         : in  std_logic_vector(19 downto 0);
      swing_override_in : in  std_logic;
      gt_tx_clk_out     : out std_logic;
      gt_tx_data_in     : in  std_logic_vector(g_lanes * g_tx_bits - 1 downto 0);
      gt_txdiffctrl_in  : in  std_logic_vector(g_lanes * g_swing_bits - 1 downto 0);
      gt_rx_clk_out     : out std_logic;
      gt_ready_out      : out std_logic;
      gt_rx_data_out    : out std_logic_vector(g_rx_bits - 1 downto 0));
end entity;

architecture rtl of <InstanceName>_gt_wrapper is
   subtype t_lane_data is std_logic_vector(<GtInterfaceBits> - 1 downto 0);
   subtype t_swing is std_logic_vector(g_swing_bits - 1 downto 0);
   type t_lanes_data is array (0 to g_lanes - 1) of t_lane_data;
   type t_swings is array (0 to g_lanes - 1) of t_swing;

   component <IBUFDS_TYPE> is
      generic (REFCLK_HROW_CK_SEL : integer);
      port (I, IB, CEB : in std_logic; O, ODIV2 : out std_logic);
   end component;
   component BUFG_GT is
      generic (SIM_DEVICE : string);
      port (I, CE, CEMASK, CLR, CLRMASK : in std_logic; DIV : in std_logic_vector(2 downto 0); O : out std_logic);
   end component;
   component <InstanceName>_gt_link_wrapper is
      port (
         -- <with_channel_0>
         ch0_txdata     : in  t_lane_data;
         ch0_txdiffctrl : in  t_swing;
         ch0_rxdata     : out t_lane_data;
         ch0_rxpd       : in  std_logic_vector(1 downto 0);
         ch0_rxpolarity : in  std_logic;
         -- </with_channel_0>
         -- <with_channel_1>
         ch1_txdata     : in  t_lane_data;
         ch1_txdiffctrl : in  t_swing;
         ch1_rxdata     : out t_lane_data;
         ch1_rxpd       : in  std_logic_vector(1 downto 0);
         ch1_rxpolarity : in  std_logic;
         -- </with_channel_1>
         -- <with_channel_2>
         ch2_txdata     : in  t_lane_data;
         ch2_txdiffctrl : in  t_swing;
         ch2_rxdata     : out t_lane_data;
         ch2_rxpd       : in  std_logic_vector(1 downto 0);
         ch2_rxpolarity : in  std_logic;
         -- </with_channel_2>
         -- <with_channel_3>
         ch3_txdata     : in  t_lane_data;
         ch3_txdiffctrl : in  t_swing;
         ch3_rxdata     : out t_lane_data;
         ch3_rxpd       : in  std_logic_vector(1 downto 0);
         ch3_rxpolarity : in  std_logic;
         -- </with_channel_3>
         GT_Serial_gtx_p, GT_Serial_gtx_n    : out std_logic_vector(3 downto 0);
         GT_Serial_grx_p, GT_Serial_grx_n    : in  std_logic_vector(3 downto 0);
         ref_clk, free_clk, reset            : in  std_logic;
         rate_sel                            : in  std_logic_vector(3 downto 0);
         tx_clk, rx_clk                      : out std_logic;
         power_good, link_status             : out std_logic;
         lcpll_lock, rpll_lock               : out std_logic;
         tx_reset_done, rx_reset_done        : out std_logic);
   end component;

   -- The buffer divides by 8 at most.
   function clock_divider(ratio : positive) return std_logic_vector is
   begin
      if ratio > 8 then
         return "111";
      end if;
      return std_logic_vector(to_unsigned(ratio - 1, 3));
   end function;
   constant c_div : std_logic_vector(2 downto 0) := clock_divider(<ClkDivRatio>);

   signal ref_clk, ref_clk_odiv2, free_clk : std_logic;
   signal GT_Serial_gtx_p, GT_Serial_gtx_n : std_logic_vector(3 downto 0);
   signal GT_Serial_grx_p, GT_Serial_grx_n : std_logic_vector(3 downto 0) := "0000";
   signal tx_data, rx_data                 : t_lanes_data;
   signal swings                           : t_swings;
begin
   i_ref_clk : <IBUFDS_TYPE>
      generic map (REFCLK_HROW_CK_SEL => <RefClkDivRatio> - 1)
      port map (I => gtrefclkp_in, IB => gtrefclkn_in, CEB => '0', O => ref_clk, ODIV2 => ref_clk_odiv2);
   i_free_clk : BUFG_GT
      generic map (SIM_DEVICE => <DeviceFamily>)
      port map (I => ref_clk_odiv2, CE => '1', CEMASK => '0', CLR => '0', CLRMASK => '0', DIV => c_div, O => free_clk);

   g_lane : for i in 0 to g_lanes - 1 generate
      tx_data(i) <= t_lane_data(
         resize(unsigned(gt_tx_data_in((i + 1) * g_tx_bits - 1 downto i * g_tx_bits)), t_lane_data'length));
      swings(i) <= swings_in(5 * i + g_swing_bits - 1 downto 5 * i) when swing_override_in = '1' else
                   gt_txdiffctrl_in((i + 1) * g_swing_bits - 1 downto i * g_swing_bits);
   end generate;

   -- The block design gives the receiving lane the number 0; the other receivers are powered down.
   gt_rx_data_out <= rx_data(0)(gt_rx_data_out'range);

   i_link : <InstanceName>_gt_link_wrapper
      port map (
         -- <with_channel_0>
         ch0_txdata      => tx_data(0),
         ch0_txdiffctrl  => swings(0),
         ch0_rxdata      => rx_data(0),
         ch0_rxpd        => "00",
         ch0_rxpolarity  => '0',
         -- </with_channel_0>
         -- <with_channel_1>
         ch1_txdata      => tx_data(1),
         ch1_txdiffctrl  => swings(1),
         ch1_rxdata      => rx_data(1),
         ch1_rxpd        => "11",
         ch1_rxpolarity  => '0',
         -- </with_channel_1>
         -- <with_channel_2>
         ch2_txdata      => tx_data(2),
         ch2_txdiffctrl  => swings(2),
         ch2_rxdata      => rx_data(2),
         ch2_rxpd        => "11",
         ch2_rxpolarity  => '0',
         -- </with_channel_2>
         -- <with_channel_3>
         ch3_txdata      => tx_data(3),
         ch3_txdiffctrl  => swings(3),
         ch3_rxdata      => rx_data(3),
         ch3_rxpd        => "11",
         ch3_rxpolarity  => '0',
         -- </with_channel_3>
         GT_Serial_gtx_p => GT_Serial_gtx_p,
         GT_Serial_gtx_n => GT_Serial_gtx_n,
         GT_Serial_grx_p => GT_Serial_grx_p,
         GT_Serial_grx_n => GT_Serial_grx_n,
         ref_clk         => ref_clk,
         free_clk        => free_clk,
         reset           => '0',
         rate_sel        => "0000",
         tx_clk          => gt_tx_clk_out,
         rx_clk          => gt_rx_clk_out,
         rx_reset_done   => gt_ready_out);

<TransceiverChannelMapping>
end architecture;
