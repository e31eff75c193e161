-- Lets one pulse in g_ratio through a global buffer.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_base_pkg.all;

entity zmi_clock_divider is
   generic (g_ratio : positive);
   port (
      source      : in  std_logic;
      clk         : out std_logic;
      divided_clk : out std_logic);
end entity;

architecture rtl of zmi_clock_divider is
   component BUFG is
      port (I : in std_logic; O : out std_logic);
   end component;
   component BUFGCE is
      port (I, CE : in std_logic; O : out std_logic);
   end component;

   signal count  : natural range 0 to g_ratio - 1 := 0;
   signal enable : std_logic := '0';
begin
   i_buffer : BUFG port map (I => source, O => clk);

   g_divide : if g_ratio = 1 generate
      divided_clk <= clk;
   else generate
      p_count : process (clk)
      begin
         if rising_edge(clk) then
            count  <= next_in_ring(count, g_ratio);
            enable <= '1' when count = 0 else '0';
         end if;
      end process;
      i_gate : BUFGCE port map (I => source, CE => enable, O => divided_clk);
   end generate;
end architecture;
