-- The transceivers of <InstanceName> and a dummy core, to be instantiated in the design. After the synthesis the
-- insertion replaces the dummy. The generics tell what the core is built for; they can't be changed.

library ieee;
use ieee.std_logic_1164.all;

entity <EntityName> is
   generic (
      g_lanes      : positive := <LinkWidth>;
      g_swing_bits : positive := <c_TXDIFFCTRL_WIDTH>;
      g_rx_bits    : positive := <GtRxDataWidth>;
      g_tx_bits    : positive := <GtDataWidth>);
   port (
      -- <Versal GTY only>
      gt_txdiffctrl_in   : in  std_logic_vector(19 downto 0);
      gt_txdiffctrl_ovrd : in  std_logic;
      -- </Versal GTY only>
      gt_RefClk_p        : in  std_logic;
      gt_RefClk_n        : in  std_logic;
      gt_TX_p            : out std_logic_vector(g_lanes - 1 downto 0);
      gt_TX_n            : out std_logic_vector(g_lanes - 1 downto 0);
      gt_RX_p            : in  std_logic;
      gt_RX_n            : in  std_logic);
end entity;

architecture rtl of <EntityName> is
   -- <Versal GTM only>
   constant gt_txdiffctrl_in   : std_logic_vector(19 downto 0) := (others => '0');
   constant gt_txdiffctrl_ovrd : std_logic := '0';
   -- </Versal GTM only>
   signal tx_clk, rx_clk, ready : std_logic;
   signal tx_data     : std_logic_vector(g_lanes * g_tx_bits - 1 downto 0);
   signal rx_data     : std_logic_vector(g_rx_bits - 1 downto 0);
   signal core_swings : std_logic_vector(g_lanes * g_swing_bits - 1 downto 0);

   -- The dummy does nothing, so the synthesis would take all this away.
   attribute keep_hierarchy : string;
   attribute keep_hierarchy of rtl : architecture is "yes";
   attribute dont_touch : string;
   attribute dont_touch of i_zmi_top_gt, i_zmi_top_dummy : label is "true";
   attribute dont_touch of tx_clk, rx_clk, ready, tx_data, rx_data, core_swings : signal is "true";
begin
   i_zmi_top_gt : entity work.<InstanceName>_gt_wrapper
      port map (
         gtrefclkp_in      => gt_RefClk_p,
         gtrefclkn_in      => gt_RefClk_n,
         gttxp_out         => gt_TX_p,
         gttxn_out         => gt_TX_n,
         gtrxp_in          => gt_RX_p,
         gtrxn_in          => gt_RX_n,
         swings_in         => gt_txdiffctrl_in,
         swing_override_in => gt_txdiffctrl_ovrd,
         gt_tx_clk_out     => tx_clk,
         gt_tx_data_in     => tx_data,
         gt_txdiffctrl_in  => core_swings,
         gt_rx_clk_out     => rx_clk,
         gt_ready_out      => ready,
         gt_rx_data_out    => rx_data);

   i_zmi_top_dummy : entity work.<InstanceName>_core_dummy
      port map (
         gt_tx_clk_in      => tx_clk,
         gt_tx_data_out    => tx_data,
         gt_txdiffctrl_out => core_swings,
         gt_rx_clk_in      => rx_clk,
         gt_ready_in       => ready,
         gt_rx_data_in     => rx_data);
end architecture;
