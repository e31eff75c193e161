-- Divides a clock by more than its buffer can.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_base_pkg.all;

entity zmi_slow_clock is
   generic (g_ratio : positive range 2 to positive'high);
   port (
      source : in  std_logic;
      clk    : out std_logic);
end entity;

architecture rtl of zmi_slow_clock is
   component BUFG is
      port (I : in std_logic; O : out std_logic);
   end component;

   signal count : natural range 0 to g_ratio - 1 := 0;

   -- generate_ip.tcl finds the register by this name, and tells the tool that it makes a clock.
   signal slow_clk : std_logic := '0';
   attribute keep : string;
   attribute keep of slow_clk : signal is "true";
begin
   p_divide : process (source)
   begin
      if rising_edge(source) then
         count    <= next_in_ring(count, g_ratio);
         slow_clk <= '1' when count < g_ratio / 2 else '0';
      end if;
   end process;
   i_buffer : BUFG port map (I => slow_clk, O => clk);
end architecture;
