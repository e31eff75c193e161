-- The transceiver side on UltraScale and UltraScale+: the clocks, and the wizard's IP that zmi_gt.tcl creates.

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
   -- The marked line stays only on UltraScale+.
   constant c_generation : positive := 3
      -- <ultrasscale_remove>
      + 1
      -- </ultrasscale_remove>
      ;
   constant c_odiv2_modes : std_logic_vector(3 downto 0) := "0100";  -- halved, undivided
   constant c_odiv2_mode  : std_logic_vector(1 downto 0) :=
      c_odiv2_modes(2 * c_ref_clk_div_ratio - 1 downto 2 * c_ref_clk_div_ratio - 2);

   subtype t_one is std_logic_vector(0 downto 0);
   subtype t_lanes is std_logic_vector(c_lanes - 1 downto 0);

   component IBUFDS_GTE3 is
      generic (REFCLK_HROW_CK_SEL : std_logic_vector(1 downto 0));
      port (I, IB, CEB : in std_logic; O, ODIV2 : out std_logic);
   end component;
   component IBUFDS_GTE4 is
      generic (REFCLK_HROW_CK_SEL : std_logic_vector(1 downto 0));
      port (I, IB, CEB : in std_logic; O, ODIV2 : out std_logic);
   end component;
   component BUFG_GT_SYNC is
      port (CLK, CE, CLR : in std_logic; CESYNC, CLRSYNC : out std_logic);
   end component;
   component zmi_gt is
      port (
         gtwiz_reset_clk_freerun_in, gtwiz_reset_all_in                   : in  t_one;
         gtwiz_reset_tx_pll_and_datapath_in, gtwiz_reset_tx_datapath_in   : in  t_one;
         gtwiz_reset_rx_pll_and_datapath_in, gtwiz_reset_rx_datapath_in   : in  t_one;
         gtwiz_userclk_tx_active_in, gtwiz_userclk_rx_active_in           : in  t_one;
         gtwiz_reset_rx_done_out                                          : out t_one;
         gtrefclk00_in, gtrefclk01_in                                     : in  t_one;
         gtrefclk0_in                                                     : in  t_lanes;
         txusrclk_in, txusrclk2_in, rxusrclk_in, rxusrclk2_in             : in  t_lanes;
         txoutclk_out, rxoutclk_out, txpmaresetdone_out, rxpmaresetdone_out : out t_lanes;
         <gt_txp_out>, <gt_txn_out> : out t_lanes;
         <gt_rxp_in>, <gt_rxn_in>   : in  t_lanes;
         txdiffctrl_in         : in  std_logic_vector(c_lanes * c_swing_bits - 1 downto 0);
         gtwiz_userdata_tx_in  : in  std_logic_vector(c_lanes * c_tx_bits - 1 downto 0);
         gtwiz_userdata_rx_out : out std_logic_vector(c_lanes * c_rx_bits - 1 downto 0));
   end component;

   signal free_clk, tx_usr_clk, rx_usr_clk             : std_logic;
   signal ref_clks, tx_out_clks, rx_out_clks           : t_lanes;
   signal tx_usr_clks, tx_clks, rx_usr_clks, rx_clks   : t_lanes;
   signal tx_running, rx_running, lanes_rx_p, lanes_rx_n : t_lanes;
   signal lanes_swing   : std_logic_vector(c_lanes * c_swing_bits - 1 downto 0);
   signal lanes_rx_data : std_logic_vector(c_lanes * c_rx_bits - 1 downto 0);
begin
   g_ref_clk : if c_ref_clk_shared generate
      ref_clk       <= shared_clk;
      ref_clk_odiv2 <= shared_clk_odiv2;
   elsif c_generation = 3 generate
      i_buffer : IBUFDS_GTE3
         generic map (REFCLK_HROW_CK_SEL => c_odiv2_mode)
         port map (I => ref_clk_p, IB => ref_clk_n, CEB => '0', O => ref_clk, ODIV2 => ref_clk_odiv2);
   else generate
      i_buffer : IBUFDS_GTE4
         generic map (REFCLK_HROW_CK_SEL => c_odiv2_mode)
         port map (I => ref_clk_p, IB => ref_clk_n, CEB => '0', O => ref_clk, ODIV2 => ref_clk_odiv2);
   end generate;

   i_sync : BUFG_GT_SYNC
      port map (CLK => ref_clk_odiv2, CE => '1', CLR => '0', CESYNC => ref_clk_ce_sync, CLRSYNC => ref_clk_clr_sync);
   g_free_clk : if c_clk_div_ratio <= 8 generate
      i_buffer : entity work.zmi_clock_buffer
         generic map (g_ratio => c_clk_div_ratio)
         port map (source => ref_clk_odiv2, enable => ref_clk_ce_sync, clear => ref_clk_clr_sync, clk => free_clk);
   else generate
      signal undivided : std_logic;
   begin
      i_buffer : entity work.zmi_clock_buffer
         generic map (g_ratio => 1)
         port map (source => ref_clk_odiv2, enable => ref_clk_ce_sync, clear => ref_clk_clr_sync, clk => undivided);
      i_divider : entity work.zmi_slow_clock
         generic map (g_ratio => c_clk_div_ratio)
         port map (source => undivided, clk => free_clk);
   end generate;

   i_tx_usr_clk : entity work.zmi_clock_buffer
      generic map (g_ratio => 1) port map (source => tx_out_clks(0), clk => tx_usr_clk);
   i_tx_clk : entity work.zmi_clock_buffer
      generic map (g_ratio => c_tx_usr_clk_ratio) port map (source => tx_out_clks(0), clk => tx_clk);
   i_rx_usr_clk : entity work.zmi_clock_buffer
      generic map (g_ratio => 1) port map (source => rx_out_clks(c_rx_lane), clk => rx_usr_clk);
   i_rx_clk : entity work.zmi_clock_buffer
      generic map (g_ratio => c_rx_usr_clk_ratio) port map (source => rx_out_clks(c_rx_lane), clk => rx_clk);

   g_lane : for i in t_lanes'range generate
      ref_clks(i)    <= ref_clk;
      tx_usr_clks(i) <= tx_usr_clk;
      tx_clks(i)     <= tx_clk;
      rx_usr_clks(i) <= rx_usr_clk;
      rx_clks(i)     <= rx_clk;
      lanes_rx_p(i)  <= rx_p when i = c_rx_lane else '0';
      lanes_rx_n(i)  <= rx_n when i = c_rx_lane else '0';
      lanes_swing((i + 1) * c_swing_bits - 1 downto i * c_swing_bits) <= swing(i, swing_override, swings);
   end generate;

   -- The reference clock goes to all three PLLs, since only the wizard knows which one is used.
   i_wizard : zmi_gt
      port map (
         gtwiz_reset_clk_freerun_in(0)      => free_clk,
         gtwiz_reset_all_in                 => "0",
         gtwiz_reset_tx_pll_and_datapath_in => "0",
         gtwiz_reset_tx_datapath_in         => "0",
         gtwiz_reset_rx_pll_and_datapath_in => "0",
         gtwiz_reset_rx_datapath_in         => "0",
         gtwiz_userclk_tx_active_in(0)      => tx_running(0),
         gtwiz_userclk_rx_active_in(0)      => rx_running(c_rx_lane),
         gtwiz_reset_rx_done_out(0)         => rx_ready,
         gtrefclk00_in(0)                   => ref_clk,
         gtrefclk01_in(0)                   => ref_clk,
         gtrefclk0_in                       => ref_clks,
         txusrclk_in                        => tx_usr_clks,
         txusrclk2_in                       => tx_clks,
         rxusrclk_in                        => rx_usr_clks,
         rxusrclk2_in                       => rx_clks,
         txoutclk_out                       => tx_out_clks,
         rxoutclk_out                       => rx_out_clks,
         txpmaresetdone_out                 => tx_running,
         rxpmaresetdone_out                 => rx_running,
         <gt_txp_out>                       => tx_p,
         <gt_txn_out>                       => tx_n,
         <gt_rxp_in>                        => lanes_rx_p,
         <gt_rxn_in>                        => lanes_rx_n,
         txdiffctrl_in                      => lanes_swing,
         gtwiz_userdata_tx_in               => tx_data,
         gtwiz_userdata_rx_out              => lanes_rx_data);

   rx_data <= lanes_rx_data((c_rx_lane + 1) * c_rx_bits - 1 downto c_rx_lane * c_rx_bits);
end architecture;
