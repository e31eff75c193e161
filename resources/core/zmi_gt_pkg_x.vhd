-- The settings of the transceivers that all families have. Frequencies are in MHz, periods in ns.

library ieee;
use ieee.std_logic_1164.all;

package zmi_gt_pkg is
   -- The free-running clock is the reference clock divided by both.
   constant c_ref_clk_div_ratio  : positive := <RefClkDivRatio>;
   constant c_clk_div_ratio      : positive := <ClkDivRatio>;
   constant c_ref_clk_frequency  : real     := <SimGtRefClk>;
   -- 001, 010: the quad's own first and second clock; 011, 100: those from the north-east; 101, 110: south-west.
   constant c_ref_clk_sel        : std_logic_vector(2 downto 0) := <RefClkSel>;

   constant c_use_shared_pll     : boolean  := <UseSharedPll> = 1;
   constant c_include_shared_pll : boolean  := <IncludeSharedPll> = 1;
   constant c_shared_pll_reset   : boolean  := <SharedPllReset> = 1;
   constant c_shared_pll_index   : natural  := <SharedPllIndex>;
   constant c_use_power_good     : boolean  := <UsePowerGood> = 1;

   constant c_rx_lane            : natural  := <RxLinkIndex>;  -- counted among the lanes in use
   constant c_rx_gbit_rate       : real     := <RxLinkRate>;

   constant c_tx_usr_clk_ratio   : natural  := <TxUsrClkDivRatio>;
   constant c_tx_usr_clk_gated   : boolean  := <TxUsrClkGated> = 1;
   constant c_tx_out_clk_period  : real     := <TxOutClkPeriod>;
   constant c_rx_usr_clk_ratio   : natural  := <RxUsrClkDivRatio>;
   constant c_rx_usr_clk_gated   : boolean  := <RxUsrClkGated> = 1;
   constant c_rx_out_clk_period  : real     := <RxOutClkPeriod>;

   constant c_swing_bits         : positive := <c_TXDIFFCTRL_WIDTH>;
   subtype t_swing is std_logic_vector(c_swing_bits - 1 downto 0);
   type t_swings is array (0 to 3) of t_swing;
   constant c_swings : t_swings := (<c_TXDIFFCTRL_0>, <c_TXDIFFCTRL_1>, <c_TXDIFFCTRL_2>, <c_TXDIFFCTRL_3>);

   -- The transmit swing of a lane: the configured one, unless the design overrides it with five bits a lane.
   function swing(lane : natural; override : std_logic; values : std_logic_vector(19 downto 0)) return t_swing;
end package;

package body zmi_gt_pkg is
   function swing(lane : natural; override : std_logic; values : std_logic_vector(19 downto 0)) return t_swing is
   begin
      if override = '1' then
         return values(5 * lane + c_swing_bits - 1 downto 5 * lane);
      end if;
      return c_swings(lane);
   end function;
end package body;
