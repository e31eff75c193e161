-- Brings a clock of the transceivers into the fabric, divided by 1 to 8.

library ieee;
use ieee.std_logic_1164.all;
use ieee.numeric_std.all;

entity zmi_clock_buffer is
   generic (g_ratio : positive range 1 to 8);
   port (
      source : in  std_logic;
      enable : in  std_logic := '1';
      clear  : in  std_logic := '0';
      clk    : out std_logic);
end entity;

architecture rtl of zmi_clock_buffer is
   component BUFG_GT is
      port (I, CE, CEMASK, CLR, CLRMASK : in std_logic; DIV : in std_logic_vector(2 downto 0); O : out std_logic);
   end component;

   constant c_div : std_logic_vector(2 downto 0) := std_logic_vector(to_unsigned(g_ratio - 1, 3));
begin
   i_buffer : BUFG_GT
      port map (I => source, CE => enable, CEMASK => '0', CLR => clear, CLRMASK => '0', DIV => c_div, O => clk);
end architecture;
