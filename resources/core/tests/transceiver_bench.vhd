-- Shows that the transceivers get the clocks that the wizard's script promises, and that the lanes keep their order.
-- judge.tcl fills in the wizard's ports and those clocks, in MHz.

library ieee;
use ieee.std_logic_1164.all;

entity IBUFDS_GTE2 is
   port (I, IB, CEB : in std_logic; O, ODIV2 : out std_logic);
end entity;

architecture model of IBUFDS_GTE2 is
begin
   O <= I;
end architecture;

library ieee;
use ieee.std_logic_1164.all;

entity IBUFDS_GTE3 is
   generic (REFCLK_HROW_CK_SEL : std_logic_vector(1 downto 0));
   port (I, IB, CEB : in std_logic; O, ODIV2 : out std_logic);
end entity;

architecture model of IBUFDS_GTE3 is
   signal half : std_logic := '0';
begin
   O     <= I;
   half  <= not half when rising_edge(I);
   ODIV2 <= half when REFCLK_HROW_CK_SEL = "01" else I;
end architecture;

library ieee;
use ieee.std_logic_1164.all;

entity IBUFDS_GTE4 is
   generic (REFCLK_HROW_CK_SEL : std_logic_vector(1 downto 0));
   port (I, IB, CEB : in std_logic; O, ODIV2 : out std_logic);
end entity;

architecture model of IBUFDS_GTE4 is
   signal half : std_logic := '0';
begin
   O     <= I;
   half  <= not half when rising_edge(I);
   ODIV2 <= half when REFCLK_HROW_CK_SEL = "01" else I;
end architecture;

library ieee;
use ieee.std_logic_1164.all;

entity BUFG is
   port (I : in std_logic; O : out std_logic);
end entity;

architecture model of BUFG is
begin
   O <= I;
end architecture;

library ieee;
use ieee.std_logic_1164.all;

entity BUFGCE is
   port (I, CE : in std_logic; O : out std_logic);
end entity;

architecture model of BUFGCE is
   signal passes : std_logic := '0';
begin
   passes <= CE when I = '0';
   O      <= I and passes;
end architecture;

library ieee;
use ieee.std_logic_1164.all;

entity BUFG_GT_SYNC is
   port (CLK, CE, CLR : in std_logic; CESYNC, CLRSYNC : out std_logic);
end entity;

architecture model of BUFG_GT_SYNC is
begin
   CESYNC  <= CE;
   CLRSYNC <= CLR;
end architecture;

library ieee;
use ieee.std_logic_1164.all;
use ieee.numeric_std.all;

entity BUFG_GT is
   port (I, CE, CEMASK, CLR, CLRMASK : in std_logic; DIV : in std_logic_vector(2 downto 0); O : out std_logic);
end entity;

architecture model of BUFG_GT is
   signal count : natural := 0;
begin
   count <= (count + 1) mod (to_integer(unsigned(DIV)) + 1) when falling_edge(I) and CE = '1' and CLR = '0';
   O     <= I when count = 0 else '0';
end architecture;

library ieee;
use ieee.std_logic_1164.all;

entity MMCME2_BASE is
   generic (CLKIN1_PERIOD, CLKFBOUT_MULT_F : real; CLKOUT1_DIVIDE, CLKOUT2_DIVIDE : integer);
   port (CLKIN1, CLKFBIN, RST, PWRDWN : in std_logic; CLKFBOUT, CLKOUT1, CLKOUT2 : out std_logic := '0');
end entity;

architecture model of MMCME2_BASE is
   constant c_half : time := 0.5 * CLKIN1_PERIOD / CLKFBOUT_MULT_F * 1 ns;
begin
   assert c_half > 0.34 ns and c_half < 0.84 ns report "the oscillator is out of its range" severity failure;
   CLKOUT1 <= not CLKOUT1 after c_half * CLKOUT1_DIVIDE;
   CLKOUT2 <= not CLKOUT2 after c_half * CLKOUT2_DIVIDE;
end architecture;

library ieee;
use ieee.std_logic_1164.all;

entity expect_clock is
   generic (g_name : string; g_megahertz : real);
   port (clk : in std_logic);
end entity;

architecture model of expect_clock is
begin
   p_count : process
      constant c_start : time := 1 us;
      constant c_end   : time := 21 us;
      variable edges   : integer := 0;
   begin
      wait for c_start;
      while now < c_end loop
         wait until rising_edge(clk) for c_end - now;
         edges := edges + 1;
      end loop;
      assert abs (real(edges) / 20.0 / g_megahertz - 1.0) < 0.01
         report g_name & " has " & to_string(real(edges) / 20.0, "%.1f") & " MHz in place of "
                & to_string(g_megahertz, "%.1f") severity failure;
      wait;
   end process;
end architecture;

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_cfg_pkg.all;
use work.zmi_gt_pkg.all;

entity zmi_gt is
   @WIZARD_PORTS@
end entity;

architecture model of zmi_gt is
   signal tx_clk, rx_clk : std_logic := '0';
begin
   tx_clk <= not tx_clk after 0.5 * c_tx_out_clk_period * 1 ns;
   rx_clk <= not rx_clk after 0.5 * c_rx_out_clk_period * 1 ns;
   @WIZARD@
   i_free : entity work.expect_clock generic map ("the free-running clock", @FREE@) port map (@FREE_CLK@);
   i_tx   : entity work.expect_clock generic map ("the transmit clock", @TX@) port map (@TX_CLK@);
   i_rx   : entity work.expect_clock generic map ("the receive clock", @RX@) port map (@RX_CLK@);
end architecture;

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_cfg_pkg.all;
use work.zmi_gt_pkg.all;

entity transceiver_bench is
end entity;

architecture bench of transceiver_bench is
   signal ref_clk, halved_clk, shared_odiv2, rx_p : std_logic := '0';
   signal tx_p    : std_logic_vector(c_lanes - 1 downto 0);
   signal tx_data : std_logic_vector(c_lanes * c_tx_bits - 1 downto 0) := (others => '0');
   signal rx_data : std_logic_vector(c_rx_bits - 1 downto 0);
begin
   ref_clk      <= not ref_clk after 0.5 us / c_ref_clk_frequency;
   halved_clk   <= not halved_clk when rising_edge(ref_clk);
   shared_odiv2 <= halved_clk when c_ref_clk_div_ratio = 2 else ref_clk;

   i_transceivers : entity work.zmi_transceivers
      port map (
         ref_clk_p => ref_clk, ref_clk_n => '0', shared_clk => ref_clk, shared_clk_odiv2 => shared_odiv2,
         tx_p => tx_p, rx_p => rx_p, rx_n => '0', swings => (others => '0'), swing_override => '0',
         tx_data => tx_data, rx_data => rx_data);

   p_test : process
      variable expected : std_logic_vector(tx_p'range);
   begin
      for i in tx_p'range loop
         tx_data <= (others => '0');
         tx_data(i * c_tx_bits) <= '1';
         expected    := (others => '0');
         expected(i) := '1';
         rx_p <= not rx_p;
         wait for 10 ns;
         assert tx_p = expected report "lane " & to_string(i) & " doesn't transmit its data" severity failure;
         assert (and rx_data) = rx_p and (or rx_data) = rx_p report "the data aren't received" severity failure;
      end loop;
      wait for 22 us;
      report "all came out";
      std.env.finish;
   end process;
end architecture;
