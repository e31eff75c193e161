-- The QPLL of a GTX quad.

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
   component GTXE2_COMMON is
      generic (QPLL_CFG : bit_vector; QPLL_FBDIV : bit_vector; QPLL_FBDIV_RATIO : bit; QPLL_REFCLK_DIV : integer);
      port (
         GTREFCLK0, QPLLLOCKDETCLK, QPLLLOCKEN, QPLLPD, QPLLRESET : in  std_logic;
         QPLLREFCLKSEL                                            : in  std_logic_vector(2 downto 0);
         QPLLOUTCLK, QPLLOUTREFCLK, QPLLLOCK, QPLLREFCLKLOST      : out std_logic;
         BGBYPASSB, BGMONITORENB, BGPDB, RCALENB                  : in  std_logic;
         BGRCALOVRD                                               : in  std_logic_vector(4 downto 0));
   end component;
begin
   -- With a single reference clock the tool finds the route, and corrects the selection. The last five have to be 1.
   i_common : GTXE2_COMMON
      generic map (
         QPLL_CFG         => c_qpll_cfg,
         QPLL_FBDIV       => work.zmi_qpll_pkg.feedback_code(c_qpll_fb_div),
         QPLL_FBDIV_RATIO => work.zmi_qpll_pkg.feedback_ratio(c_qpll_fb_div),
         QPLL_REFCLK_DIV  => c_qpll_ref_clk_div)
      port map (
         GTREFCLK0 => ref_clk, QPLLREFCLKSEL => "001",
         QPLLLOCKDETCLK => free_clk, QPLLLOCKEN => '1', QPLLPD => '0', QPLLRESET => reset,
         QPLLOUTCLK => pll_clk, QPLLOUTREFCLK => pll_ref_clk, QPLLLOCK => locked, QPLLREFCLKLOST => ref_clk_lost,
         BGBYPASSB => '1', BGMONITORENB => '1', BGPDB => '1', RCALENB => '1', BGRCALOVRD => "11111");
end architecture;
