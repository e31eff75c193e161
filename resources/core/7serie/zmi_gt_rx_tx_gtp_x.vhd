-- One GTP lane: the wizard's IP that zmi_gtp7s.tcl creates.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_cfg_pkg.all;
use work.zmi_gt_pkg.all;

entity zmi_gt_rx_tx is
   port (
      ref_clk, free_clk            : in  std_logic;
      pll_clk, pll_ref_clk         : in  std_logic;
      pll_locked, pll_ref_clk_lost : in  std_logic;
      pll_reset                    : out std_logic := '0';
      tx_out_clk                   : out std_logic;
      tx_usr_clk, tx_usr_clk2      : in  std_logic;
      tx_swing                     : in  t_swing;
      tx_data                      : in  std_logic_vector(c_tx_bits - 1 downto 0);
      tx_p, tx_n                   : out std_logic;
      rx_out_clk                   : out std_logic;
      rx_usr_clk, rx_usr_clk2      : in  std_logic;
      rx_ready                     : out std_logic;
      rx_data                      : out std_logic_vector(c_rx_bits - 1 downto 0);
      rx_p, rx_n                   : in  std_logic);
end entity;

architecture rtl of zmi_gt_rx_tx is
   component zmi_gt is
      port (
         sysclk_in, gt0_drpclk_in                : in  std_logic;
         soft_reset_tx_in, soft_reset_rx_in      : in  std_logic;
         dont_reset_on_data_error_in             : in  std_logic;
         gt0_data_valid_in                       : in  std_logic;
         gt0_pll0outclk_in, gt0_pll0outrefclk_in : in  std_logic;
         gt0_pll1outclk_in, gt0_pll1outrefclk_in : in  std_logic;
         gt0_pll0lock_in, gt0_pll0refclklost_in  : in  std_logic;
         gt0_pll0reset_out                       : out std_logic;
         gt0_txoutclk_out                        : out std_logic;
         gt0_txusrclk_in, gt0_txusrclk2_in       : in  std_logic;
         gt0_txdiffctrl_in                       : in  t_swing;
         gt0_txdata_in                           : in  std_logic_vector(c_tx_bits - 1 downto 0);
         gt0_gtptxp_out, gt0_gtptxn_out          : out std_logic;
         gt0_rxoutclk_out                        : out std_logic;
         gt0_rxusrclk_in, gt0_rxusrclk2_in       : in  std_logic;
         gt0_rx_fsm_reset_done_out               : out std_logic;
         gt0_rxdata_out                          : out std_logic_vector(c_rx_bits - 1 downto 0);
         gt0_gtprxp_in, gt0_gtprxn_in            : in  std_logic);
   end component;
begin
   i_wizard : zmi_gt
      port map (
         sysclk_in                    => free_clk,
         gt0_drpclk_in                => free_clk,
         soft_reset_tx_in             => '0',
         soft_reset_rx_in             => '0',
         dont_reset_on_data_error_in  => '1',
         gt0_data_valid_in            => '1',
         gt0_pll0outclk_in            => pll_clk,
         gt0_pll0outrefclk_in         => pll_ref_clk,
         gt0_pll1outclk_in            => '0',
         gt0_pll1outrefclk_in         => '0',
         gt0_pll0lock_in              => pll_locked,
         gt0_pll0refclklost_in        => pll_ref_clk_lost,
         gt0_pll0reset_out            => pll_reset,
         gt0_txoutclk_out             => tx_out_clk,
         gt0_txusrclk_in              => tx_usr_clk,
         gt0_txusrclk2_in             => tx_usr_clk2,
         gt0_txdiffctrl_in            => tx_swing,
         gt0_txdata_in                => tx_data,
         gt0_gtptxp_out               => tx_p,
         gt0_gtptxn_out               => tx_n,
         gt0_rxoutclk_out             => rx_out_clk,
         gt0_rxusrclk_in              => rx_usr_clk,
         gt0_rxusrclk2_in             => rx_usr_clk2,
         gt0_rx_fsm_reset_done_out    => rx_ready,
         gt0_rxdata_out               => rx_data,
         gt0_gtprxp_in                => rx_p,
         gt0_gtprxn_in                => rx_n);
end architecture;
