-- The core of <InstanceName>, the same for all families.
--
-- It transmits raw words that come in turn from the ROM, the ECO register, the stored time and each capture unit.
-- There are no triggers and no framing.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_base_pkg.all;
use work.zmi_cfg_pkg.all;

entity zmi_top is
   port (
      cu_Clk       : in    t_unit_bits;
      cu_Trig      : in    t_triggers;
      cu_Data      : in    t_data;
      cu_EventEn   : in    t_unit_bits;
      cu_EventIn   : in    t_unit_bits;
      cu_EventOut  : out   t_unit_bits;

      ct_TimeClk   : in    std_logic;
      ct_TimeValue : in    std_logic_vector(19 downto 0);
      ct_TrigIn    : in    std_logic;
      ct_TrigOut   : out   std_logic := '0';

      scl          : in    std_logic;
      sda          : inout std_logic;

      tx_clk       : in    std_logic;
      tx_data      : out   std_logic_vector(c_lanes * c_tx_bits - 1 downto 0) := (others => '0');
      rx_clk       : in    std_logic;
      rx_ready     : in    std_logic;
      rx_data      : in    std_logic_vector(c_rx_bits - 1 downto 0));
end entity;

architecture rtl of zmi_top is
   constant c_rom        : natural := 0;
   constant c_eco_id     : natural := 1;
   constant c_time       : natural := 2;
   constant c_first_unit : natural := 3;

   signal words : t_words(0 to c_first_unit + c_units - 1);
   signal taken : std_logic_vector(words'range);
   signal turn  : natural range words'range := 0;

   signal command_clk   : std_logic;
   signal command       : t_word;
   signal command_valid : std_logic;
   signal eco_id        : std_logic_vector(15 downto 0);
   signal data_groups   : t_groups(0 to c_units - 1);
begin
   g_commands : if c_full_duplex generate
      command_clk <= rx_clk;
      command     <= rx_data(t_word'range);
      i_ready : entity work.zmi_sync
         generic map (g_bits => 1)
         port map (clk => rx_clk, value_in(0) => rx_ready, value_out(0) => command_valid);
   else generate
      command_clk <= tx_clk;
      i_i2c : entity work.zmi_i2c_receiver
         port map (clk => tx_clk, scl => scl, sda => sda, command => command, command_valid => command_valid);
   end generate;

   i_registers : entity work.zmi_registers
      generic map (g_units => c_units)
      port map (
         clk           => command_clk,
         command       => command,
         command_valid => command_valid,
         eco_id        => eco_id,
         data_groups   => data_groups);

   i_rom : entity work.zmi_id_rom
      port map (clk => tx_clk, word_taken => taken(c_rom), word => words(c_rom));

   words(c_eco_id)(31 downto 16) <= (others => '0');
   i_eco_id : entity work.zmi_sync
      generic map (g_bits => 16)
      port map (clk => tx_clk, value_in => eco_id, value_out => words(c_eco_id)(15 downto 0));

   g_cross_trigger : if c_cross_triggering generate
      signal trigger_time : std_logic_vector(19 downto 0) := (others => '0');
   begin
      ct_TrigOut   <= ct_TrigIn when rising_edge(ct_TimeClk);
      trigger_time <= ct_TimeValue when rising_edge(ct_TimeClk) and ct_TrigIn = '1';

      words(c_time)(31 downto 20) <= (others => '0');
      i_time : entity work.zmi_sync
         generic map (g_bits => 20)
         port map (clk => tx_clk, value_in => trigger_time, value_out => words(c_time)(19 downto 0));
   else generate
      ct_TrigOut    <= '0';
      words(c_time) <= (others => '0');
   end generate;

   g_unit : for u in 0 to c_units - 1 generate
      constant c_triggers : positive := c_trigger_widths(u);
      constant c_width    : positive := c_triggers + c_data_widths(u);
      signal probes       : std_logic_vector(c_data_groups(u) * c_width - 1 downto 0);
   begin
      g_group : for g in 0 to c_data_groups(u) - 1 generate
         probes(g * c_width + c_triggers - 1 downto g * c_width) <= cu_Trig(u)(g)(c_triggers - 1 downto 0);
         g_data : if c_data_widths(u) > 0 generate
            probes((g + 1) * c_width - 1 downto g * c_width + c_triggers) <=
               cu_Data(u)(g)(c_data_widths(u) - 1 downto 0);
         end generate;
      end generate;

      i_unit : entity work.zmi_capture_unit
         generic map (
            g_groups => c_data_groups(u),
            g_width  => c_width,
            g_depth  => c_fifo_depths(u),
            g_pipes  => c_pipes(u))
         port map (
            clk          => cu_Clk(u),
            probes       => probes,
            event_enable => cu_EventEn(u),
            event_in     => cu_EventIn(u),
            event_out    => cu_EventOut(u),
            data_group   => data_groups(u),
            read_clk     => tx_clk,
            word_taken   => taken(c_first_unit + u),
            word         => words(c_first_unit + u));
   end generate;

   g_taken : for i in words'range generate
      taken(i) <= '1' when turn = i else '0';
   end generate;

   -- A word enters at the low end and moves on through all lanes.
   p_transmit : process (tx_clk)
   begin
      if rising_edge(tx_clk) then
         tx_data(t_word'range) <= words(turn);
         for i in 1 to tx_data'length / 32 - 1 loop
            tx_data(32 * i + 31 downto 32 * i) <= tx_data(32 * i - 1 downto 32 * i - 32);
         end loop;
         turn <= next_in_ring(turn, words'length);
      end if;
   end process;
end architecture;
