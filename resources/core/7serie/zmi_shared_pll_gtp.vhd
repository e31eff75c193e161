-- The first of the two PLLs of a GTP quad; the other is powered down.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_gt_family_pkg.all;
use work.zmi_gt_pkg.all;

entity zmi_shared_pll is
   port (
      ref_clk, free_clk, reset                   : in  std_logic;
      pll_clk, pll_ref_clk, locked, ref_clk_lost : out std_logic);
end entity;

architecture rtl of zmi_shared_pll is
   component GTPE2_COMMON is
      generic (PLL0_FBDIV, PLL0_FBDIV_45, PLL0_REFCLK_DIV : integer);
      port (
         GTREFCLK0, PLL0LOCKDETCLK, PLL0LOCKEN, PLL0PD, PLL0RESET, PLL1PD : in  std_logic;
         PLL0REFCLKSEL                                                    : in  std_logic_vector(2 downto 0);
         PLL0OUTCLK, PLL0OUTREFCLK, PLL0LOCK, PLL0REFCLKLOST              : out std_logic;
         BGBYPASSB, BGMONITORENB, BGPDB, RCALENB                          : in  std_logic;
         BGRCALOVRD                                                       : in  std_logic_vector(4 downto 0));
   end component;
begin
   assert c_shared_pll_index = 0 report "The lanes only take the clock of PLL0." severity failure;

   -- With a single reference clock the tool finds the route, and corrects the selection. The last five have to be 1.
   i_common : GTPE2_COMMON
      generic map (
         PLL0_FBDIV => c_pll_fb_div, PLL0_FBDIV_45 => c_pll_fb_div_45, PLL0_REFCLK_DIV => c_pll_ref_clk_div)
      port map (
         GTREFCLK0 => ref_clk, PLL0REFCLKSEL => "001", PLL1PD => '1',
         PLL0LOCKDETCLK => free_clk, PLL0LOCKEN => '1', PLL0PD => '0', PLL0RESET => reset,
         PLL0OUTCLK => pll_clk, PLL0OUTREFCLK => pll_ref_clk, PLL0LOCK => locked, PLL0REFCLKLOST => ref_clk_lost,
         BGBYPASSB => '1', BGMONITORENB => '1', BGPDB => '1', RCALENB => '1', BGRCALOVRD => "11111");
end architecture;
