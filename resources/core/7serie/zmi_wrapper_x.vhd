-- The top of the debug core: the core and its transceivers. The design around it adds the I/O buffers.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_cfg_pkg.all;

entity <EntityName> is
   port (
<TriggerAndDataEntity>
<CrossTriggerEntity>
      gt_RefClkBufOut     : out   std_logic;
      gt_RefClkODiv2Out   : out   std_logic;
      gt_RefClkCESyncOut  : out   std_logic;
      gt_RefClkClrSyncOut : out   std_logic;
      SCL                 : in    std_logic;
      SDA                 : inout std_logic;
      gt_RefClk_p         : in    std_logic;
      gt_RefClk_n         : in    std_logic;
      gt_TX_p             : out   std_logic_vector(c_lanes - 1 downto 0);
      gt_TX_n             : out   std_logic_vector(c_lanes - 1 downto 0);
      gt_RX_p             : in    std_logic;
      gt_RX_n             : in    std_logic;
      gt_RefClk_buf_o     : in    std_logic;
      gt_RefClk_buf_odiv2 : in    std_logic;
      gt_txdiffctrl_in    : in    std_logic_vector(19 downto 0);
      gt_txdiffctrl_ovrd  : in    std_logic);

<BufferAttributes>
   attribute clock_buffer_type : string;
<CrossTriggerTimeClkBufferType>
end entity;

architecture rtl of <EntityName> is
   signal tx_clk   : std_logic;
   signal tx_data  : std_logic_vector(c_lanes * c_tx_bits - 1 downto 0);
   signal rx_clk   : std_logic;
   signal rx_ready : std_logic;
   signal rx_data  : std_logic_vector(c_rx_bits - 1 downto 0);
begin
   i_zmi_top_gt : entity work.zmi_transceivers
      port map (
         ref_clk_p        => gt_RefClk_p,
         ref_clk_n        => gt_RefClk_n,
         shared_clk       => gt_RefClk_buf_o,
         shared_clk_odiv2 => gt_RefClk_buf_odiv2,
         ref_clk          => gt_RefClkBufOut,
         ref_clk_odiv2    => gt_RefClkODiv2Out,
         ref_clk_ce_sync  => gt_RefClkCESyncOut,
         ref_clk_clr_sync => gt_RefClkClrSyncOut,
         tx_p             => gt_TX_p,
         tx_n             => gt_TX_n,
         rx_p             => gt_RX_p,
         rx_n             => gt_RX_n,
         swings           => gt_txdiffctrl_in,
         swing_override   => gt_txdiffctrl_ovrd,
         tx_clk           => tx_clk,
         tx_data          => tx_data,
         rx_clk           => rx_clk,
         rx_ready         => rx_ready,
         rx_data          => rx_data);

   i_zmi_top_core : entity work.<InstanceName>_core_wrapper
      port map (
<TriggerAndDataInstance>
<CrossTriggerInstance>
         SCL            => SCL,
         SDA            => SDA,
         gt_tx_clk_in   => tx_clk,
         gt_tx_data_out => tx_data,
         gt_rx_clk_in   => rx_clk,
         gt_ready_in    => rx_ready,
         gt_rx_data_in  => rx_data);
end architecture;
