-- The top of a Versal build: the core without its transceivers, which stand in the engineer's design.
-- The insertion joins each port gt_..._in to the transceivers' gt_..._out, and the other way round.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_cfg_pkg.all;
use work.zmi_gt_pkg.all;

entity <InstanceName>_core_wrapper is
   port (
<TriggerAndDataEntity>
<CrossTriggerEntity>
      SCL               : in    std_logic;
      SDA               : inout std_logic;
      gt_tx_clk_in      : in    std_logic;
      gt_tx_data_out    : out   std_logic_vector(c_lanes * c_tx_bits - 1 downto 0);
      gt_txdiffctrl_out : out   std_logic_vector(c_lanes * c_swing_bits - 1 downto 0);
      gt_rx_clk_in      : in    std_logic;
      gt_ready_in       : in    std_logic;
      gt_rx_data_in     : in    std_logic_vector(c_rx_bits - 1 downto 0));

<BufferAttributes>
   attribute clock_buffer_type : string;
<CrossTriggerTimeClkBufferType>
end entity;

architecture rtl of <InstanceName>_core_wrapper is
   signal cu_Clk       : t_unit_bits;
   signal cu_Trig      : t_triggers := (others => (others => (others => '0')));
   signal cu_Data      : t_data     := (others => (others => (others => '0')));
   signal cu_EventEn   : t_unit_bits;
   signal cu_EventIn   : t_unit_bits;
   signal cu_EventOut  : t_unit_bits;
   signal ct_TimeClk   : std_logic := '0';
   signal ct_TimeValue : std_logic_vector(19 downto 0) := (others => '0');
   signal ct_TrigIn    : std_logic := '0';
   signal ct_TrigOut   : std_logic;
begin
<Connections>
<CrossTriggerConnections>

   g_swing : for i in 0 to c_lanes - 1 generate
      gt_txdiffctrl_out((i + 1) * c_swing_bits - 1 downto i * c_swing_bits) <= c_swings(i);
   end generate;

   i_core : entity work.zmi_top
      port map (
         cu_Clk       => cu_Clk,
         cu_Trig      => cu_Trig,
         cu_Data      => cu_Data,
         cu_EventEn   => cu_EventEn,
         cu_EventIn   => cu_EventIn,
         cu_EventOut  => cu_EventOut,
         ct_TimeClk   => ct_TimeClk,
         ct_TimeValue => ct_TimeValue,
         ct_TrigIn    => ct_TrigIn,
         ct_TrigOut   => ct_TrigOut,
         scl          => SCL,
         sda          => SDA,
         tx_clk       => gt_tx_clk_in,
         tx_data      => gt_tx_data_out,
         rx_clk       => gt_rx_clk_in,
         rx_ready     => gt_ready_in,
         rx_data      => gt_rx_data_in);
end architecture;
