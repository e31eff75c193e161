-- Holds the place of the debug core until insert_ip_core.tcl puts the core there.

library ieee;
use ieee.std_logic_1164.all;

entity <InstanceName>_core_dummy is
   port (
      gt_tx_clk_in      : in  std_logic;
      gt_tx_data_out    : out std_logic_vector(<LinkWidth> * <GtDataWidth> - 1 downto 0);
      gt_txdiffctrl_out : out std_logic_vector(<LinkWidth> * <c_TXDIFFCTRL_WIDTH> - 1 downto 0);
      gt_rx_clk_in      : in  std_logic;
      gt_ready_in       : in  std_logic;
      gt_rx_data_in     : in  std_logic_vector(<GtRxDataWidth> - 1 downto 0));
end entity;

architecture rtl of <InstanceName>_core_dummy is
begin
   gt_tx_data_out    <= (others => '0');
   gt_txdiffctrl_out <= (others => '0');
end architecture;
