-- The transceiver side on 7 series: the clocks, the shared PLL and the lanes.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_cfg_pkg.all;
use work.zmi_gt_pkg.all;

entity zmi_transceivers is
   port (
      ref_clk_p        : in  std_logic;
      ref_clk_n        : in  std_logic;
      shared_clk       : in  std_logic;  -- from the buffer of the design, when that uses the same pins
      shared_clk_odiv2 : in  std_logic;
      ref_clk          : out std_logic;
      ref_clk_odiv2    : out std_logic;
      ref_clk_ce_sync  : out std_logic;
      ref_clk_clr_sync : out std_logic;
      tx_p             : out std_logic_vector(c_lanes - 1 downto 0);
      tx_n             : out std_logic_vector(c_lanes - 1 downto 0);
      rx_p             : in  std_logic;
      rx_n             : in  std_logic;
      swings           : in  std_logic_vector(19 downto 0);
      swing_override   : in  std_logic;
      tx_clk           : out std_logic;
      tx_data          : in  std_logic_vector(c_lanes * c_tx_bits - 1 downto 0);
      rx_clk           : out std_logic;
      rx_ready         : out std_logic;
      rx_data          : out std_logic_vector(c_rx_bits - 1 downto 0));
end entity;

architecture rtl of zmi_transceivers is
   component IBUFDS_GTE2 is
      port (I, IB, CEB : in std_logic; O, ODIV2 : out std_logic);
   end component;

   type t_rx_data is array (0 to c_lanes - 1) of std_logic_vector(rx_data'range);

   signal free_clk, tx_usr_clk, rx_usr_clk   : std_logic;
   signal pll_clk, pll_ref_clk               : std_logic := '0';
   signal pll_locked, pll_ref_clk_lost       : std_logic := '0';
   signal pll_resets, tx_out_clks            : std_logic_vector(0 to c_lanes - 1);
   signal rx_out_clks, lanes_ready           : std_logic_vector(0 to c_lanes - 1);
   signal lanes_rx_p, lanes_rx_n             : std_logic_vector(0 to c_lanes - 1);
   signal lanes_rx_data                      : t_rx_data;
begin
   g_ref_clk : if c_ref_clk_shared generate
      ref_clk       <= shared_clk;
      ref_clk_odiv2 <= shared_clk_odiv2;
   else generate
      i_buffer : IBUFDS_GTE2
         port map (I => ref_clk_p, IB => ref_clk_n, CEB => '0', O => ref_clk, ODIV2 => ref_clk_odiv2);
   end generate;
   -- Only the newer families have these.
   ref_clk_ce_sync  <= '1';
   ref_clk_clr_sync <= '0';

   i_free_clk : entity work.zmi_clock_divider
      generic map (g_ratio => c_clk_div_ratio)
      port map (source => ref_clk, clk => open, divided_clk => free_clk);
   i_tx_clk : entity work.zmi_user_clock
      generic map (g_ratio => c_tx_usr_clk_ratio, g_gated => c_tx_usr_clk_gated, g_period => c_tx_out_clk_period)
      port map (out_clk => tx_out_clks(0), usr_clk => tx_usr_clk, usr_clk2 => tx_clk);
   i_rx_clk : entity work.zmi_user_clock
      generic map (g_ratio => c_rx_usr_clk_ratio, g_gated => c_rx_usr_clk_gated, g_period => c_rx_out_clk_period)
      port map (out_clk => rx_out_clks(c_rx_lane), usr_clk => rx_usr_clk, usr_clk2 => rx_clk);

   g_pll : if c_include_shared_pll generate
      i_pll : entity work.zmi_shared_pll
         port map (
            ref_clk      => ref_clk,
            free_clk     => free_clk,
            reset        => pll_resets(0),
            pll_clk      => pll_clk,
            pll_ref_clk  => pll_ref_clk,
            locked       => pll_locked,
            ref_clk_lost => pll_ref_clk_lost);
   end generate;

   g_lane : for i in 0 to c_lanes - 1 generate
      signal lane_swing : t_swing;
   begin
      lane_swing    <= swing(i, swing_override, swings);
      lanes_rx_p(i) <= rx_p when i = c_rx_lane else '0';
      lanes_rx_n(i) <= rx_n when i = c_rx_lane else '0';

      i_lane : entity work.zmi_gt_rx_tx
         port map (
            ref_clk          => ref_clk,
            free_clk         => free_clk,
            pll_clk          => pll_clk,
            pll_ref_clk      => pll_ref_clk,
            pll_locked       => pll_locked,
            pll_ref_clk_lost => pll_ref_clk_lost,
            pll_reset        => pll_resets(i),
            tx_out_clk       => tx_out_clks(i),
            tx_usr_clk       => tx_usr_clk,
            tx_usr_clk2      => tx_clk,
            tx_swing         => lane_swing,
            tx_data          => tx_data((i + 1) * c_tx_bits - 1 downto i * c_tx_bits),
            tx_p             => tx_p(i),
            tx_n             => tx_n(i),
            rx_out_clk       => rx_out_clks(i),
            rx_usr_clk       => rx_usr_clk,
            rx_usr_clk2      => rx_clk,
            rx_ready         => lanes_ready(i),
            rx_data          => lanes_rx_data(i),
            rx_p             => lanes_rx_p(i),
            rx_n             => lanes_rx_n(i));
   end generate;

   rx_ready <= lanes_ready(c_rx_lane);
   rx_data  <= lanes_rx_data(c_rx_lane);
end architecture;
