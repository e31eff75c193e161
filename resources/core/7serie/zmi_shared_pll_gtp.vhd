-- One of the two PLLs of a GTP quad; the other is powered down.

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
      generic (PLL0_FBDIV, PLL0_FBDIV_45, PLL0_REFCLK_DIV, PLL1_FBDIV, PLL1_FBDIV_45, PLL1_REFCLK_DIV : integer);
      port (
         GTREFCLK0, PLL0LOCKDETCLK, PLL0LOCKEN, PLL0PD, PLL0RESET : in  std_logic;
         PLL1LOCKDETCLK, PLL1LOCKEN, PLL1PD, PLL1RESET            : in  std_logic;
         PLL0REFCLKSEL, PLL1REFCLKSEL                             : in  std_logic_vector(2 downto 0);
         PLL0OUTCLK, PLL0OUTREFCLK, PLL0LOCK, PLL0REFCLKLOST      : out std_logic;
         PLL1OUTCLK, PLL1OUTREFCLK, PLL1LOCK, PLL1REFCLKLOST      : out std_logic);
   end component;

   signal off, clks, ref_clks, locks, lost : std_logic_vector(0 to 1);
begin
   off <= "01" when c_shared_pll_index = 0 else "10";

   -- With a single reference clock the tool finds the route, and corrects the selection.
   i_common : GTPE2_COMMON
      generic map (
         PLL0_FBDIV => c_pll_fb_div, PLL0_FBDIV_45 => c_pll_fb_div_45, PLL0_REFCLK_DIV => c_pll_ref_clk_div,
         PLL1_FBDIV => c_pll_fb_div, PLL1_FBDIV_45 => c_pll_fb_div_45, PLL1_REFCLK_DIV => c_pll_ref_clk_div)
      port map (
         GTREFCLK0 => ref_clk, PLL0REFCLKSEL => "001", PLL1REFCLKSEL => "001",
         PLL0LOCKDETCLK => free_clk, PLL0LOCKEN => '1', PLL0PD => off(0), PLL0RESET => reset,
         PLL1LOCKDETCLK => free_clk, PLL1LOCKEN => '1', PLL1PD => off(1), PLL1RESET => reset,
         PLL0OUTCLK => clks(0), PLL0OUTREFCLK => ref_clks(0), PLL0LOCK => locks(0), PLL0REFCLKLOST => lost(0),
         PLL1OUTCLK => clks(1), PLL1OUTREFCLK => ref_clks(1), PLL1LOCK => locks(1), PLL1REFCLKLOST => lost(1));

   pll_clk      <= clks(c_shared_pll_index);
   pll_ref_clk  <= ref_clks(c_shared_pll_index);
   locked       <= locks(c_shared_pll_index);
   ref_clk_lost <= lost(c_shared_pll_index);
end architecture;
