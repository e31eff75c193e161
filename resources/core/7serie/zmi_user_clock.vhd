-- The two user clocks of one direction: that of the transceiver's inner words, and that of the wider outer ones.

library ieee;
use ieee.std_logic_1164.all;

entity zmi_user_clock is
   generic (
      g_ratio  : positive;
      g_gated  : boolean;  -- a gated buffer will do in place of a clock manager
      g_period : real);
   port (
      out_clk  : in  std_logic;
      usr_clk  : out std_logic;
      usr_clk2 : out std_logic);
end entity;

architecture rtl of zmi_user_clock is
   component BUFG is
      port (I : in std_logic; O : out std_logic);
   end component;
   component MMCME2_BASE is
      generic (CLKIN1_PERIOD, CLKFBOUT_MULT_F : real; CLKOUT1_DIVIDE, CLKOUT2_DIVIDE : integer);
      port (CLKIN1, CLKFBIN, RST, PWRDWN : in std_logic; CLKFBOUT, CLKOUT1, CLKOUT2 : out std_logic);
   end component;
begin
   g_clocks : if g_ratio = 1 or g_gated generate
      i_divider : entity work.zmi_clock_divider
         generic map (g_ratio => g_ratio)
         port map (source => out_clk, clk => usr_clk, divided_clk => usr_clk2);
   else generate
      constant c_factor : integer := integer(0.9 * g_period);  -- puts the oscillator near 900 MHz
      signal buffered, feedback, fast, slow : std_logic;
   begin
      i_input : BUFG port map (I => out_clk, O => buffered);
      i_manager : MMCME2_BASE
         generic map (
            CLKIN1_PERIOD   => g_period,
            CLKFBOUT_MULT_F => real(c_factor),
            CLKOUT1_DIVIDE  => c_factor,
            CLKOUT2_DIVIDE  => c_factor * g_ratio)
         port map (
            CLKIN1 => buffered, CLKFBIN => feedback, RST => '0', PWRDWN => '0',
            CLKFBOUT => feedback, CLKOUT1 => fast, CLKOUT2 => slow);
      i_fast : BUFG port map (I => fast, O => usr_clk);
      i_slow : BUFG port map (I => slow, O => usr_clk2);
   end generate;
end architecture;
