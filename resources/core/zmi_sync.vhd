-- Takes a value that seldom changes into another clock. zmi_timing.xdc knows the first stage by its name.

library ieee;
use ieee.std_logic_1164.all;

entity zmi_sync is
   generic (g_bits : positive);
   port (
      clk       : in  std_logic;
      value_in  : in  std_logic_vector(g_bits - 1 downto 0);
      value_out : out std_logic_vector(g_bits - 1 downto 0));
end entity;

architecture rtl of zmi_sync is
   signal sync_first  : std_logic_vector(value_in'range) := (others => '0');
   signal sync_second : std_logic_vector(value_in'range) := (others => '0');

   attribute async_reg : string;
   attribute async_reg of sync_first  : signal is "true";
   attribute async_reg of sync_second : signal is "true";
begin
   sync_first  <= value_in when rising_edge(clk);
   sync_second <= sync_first when rising_edge(clk);
   value_out   <= sync_second;
end architecture;
