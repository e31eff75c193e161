-- Shows that all which the core takes comes out on its transmit data. judge.tcl fills in the core's name and its
-- probe ports.

library ieee;
use ieee.std_logic_1164.all;

entity IOBUF is
   port (I, T : in std_logic; O : out std_logic; IO : inout std_logic);
end entity;

architecture model of IOBUF is
begin
   IO <= I when T = '0' else 'Z';
   O  <= IO;
end architecture;

library ieee;
use ieee.std_logic_1164.all;
use ieee.numeric_std.all;
use std.textio.all;
use work.zmi_base_pkg.all;
use work.zmi_cfg_pkg.all;

entity core_bench is
end entity;

architecture bench of core_bench is
   constant c_sources : positive := 3 + c_units;  -- ROM, ECO register, time, units

   function pattern(unit, data_group, bit_index : natural) return std_logic is
      constant value : unsigned(4 downto 0) := to_unsigned((unit + data_group + 3 * (bit_index / 5) + 1) mod 32, 5);
   begin
      return value(bit_index mod 5);
   end function;

   signal tx_clk, rx_clk, probe_clk : std_logic := '0';
   signal tx_data   : std_logic_vector(c_lanes * c_tx_bits - 1 downto 0);
   signal rx_data   : std_logic_vector(c_rx_bits - 1 downto 0) := (others => '0');
   signal scl, sda  : std_logic := '1';
   signal Trig      : t_triggers;
   signal Data      : t_data;
   signal EventOut  : t_unit_bits;
   signal event_in, event_enable, trig_in, trig_out : std_logic := '0';
   signal source    : natural := 0;  -- of the word at the far end of the last lane
begin
   tx_clk    <= not tx_clk after 2 ns;
   rx_clk    <= not rx_clk after 5 ns;
   probe_clk <= not probe_clk after 3 ns;

   i_core : entity work.@CORE@
      port map (
@PROBE_PORTS@
         SCL => scl, SDA => sda, gt_tx_clk_in => tx_clk, gt_tx_data_out => tx_data,
         gt_rx_clk_in => rx_clk, gt_ready_in => '1', gt_rx_data_in => rx_data);

   p_source : process (tx_clk)
      variable cycles : natural := 0;
   begin
      if rising_edge(tx_clk) then
         cycles := cycles + 1;
         source <= (cycles - tx_data'length / 32) mod c_sources;
      end if;
   end process;

   p_test : process
      procedure expect(from : natural; word : t_word; what : string) is
      begin
         for i in 1 to c_sources * 1000 + 4 * largest(c_fifo_depths) loop
            wait until falling_edge(tx_clk);
            if source = from and tx_data(tx_data'high downto tx_data'high - 31) = word then
               return;
            end if;
         end loop;
         report what & ": " & to_hstring(word) & " doesn't come out" severity failure;
      end procedure;

      procedure send(address, value : natural) is
         constant word : t_word := t_word(to_unsigned(address, 16) & to_unsigned(value, 16));
      begin
         if c_full_duplex then
            wait until falling_edge(rx_clk);
            rx_data(t_word'range) <= word;
            wait for 50 ns;
            rx_data <= (others => '0');
            return;
         end if;
         -- A stray pulse, a start condition, the bits.
         scl <= '0', '1' after 40 ns;
         sda <= '1' after 20 ns, '0' after 60 ns;
         wait for 80 ns;
         for i in word'range loop
            scl <= '0', '1' after 40 ns;
            sda <= word(i) after 20 ns;
            wait for 60 ns;
         end loop;
      end procedure;

      procedure expect_probes(unit, data_group : natural) is
         constant width : positive := c_trigger_widths(unit) + c_data_widths(unit);
         variable word  : t_word;
      begin
         for w in 0 to (width - 1) / 32 loop
            word := (others => '0');
            for i in 0 to minimum(31, width - 1 - 32 * w) loop
               word(i) := pattern(unit, data_group, 32 * w + i);
            end loop;
            expect(3 + unit, word, "unit " & to_string(unit) & ", group " & to_string(data_group));
         end loop;
      end procedure;

      file rom      : text open read_mode is "zmi_ipir.mem";
      variable row  : line;
      variable word : t_word;
   begin
      for u in 0 to c_units - 1 loop
         for g in 0 to c_data_groups(u) - 1 loop
            for i in 0 to c_trigger_widths(u) - 1 loop
               Trig(u)(g)(i) <= pattern(u, g, i);
            end loop;
            for i in 0 to c_data_widths(u) - 1 loop
               Data(u)(g)(i) <= pattern(u, g, c_trigger_widths(u) + i);
            end loop;
         end loop;
      end loop;

      for i in 0 to 4 loop
         readline(rom, row);
         hread(row, word);
         expect(0, word, "the format and the UUID");
      end loop;

      send(1, 16#EC01#);
      expect(1, x"0000EC01", "reg_eco_id");

      for g in 0 to largest(c_data_groups) - 1 loop
         for u in 0 to c_units - 1 loop
            send(16#100# + u, minimum(g, c_data_groups(u) - 1));
         end loop;
         for u in 0 to c_units - 1 loop
            expect_probes(u, minimum(g, c_data_groups(u) - 1));
         end loop;
      end loop;

      event_in <= '1';
      wait for 20 ns;
      assert (or EventOut) = '0' report "an event passes without its enable" severity failure;
      event_enable <= '1';
      trig_in <= '1';
      wait for 20 ns;
      assert (and EventOut) = '1' report "an event doesn't pass" severity failure;
      if c_cross_triggering then
         assert trig_out = '1' report "the cross-trigger isn't handed on" severity failure;
         expect(2, x"000ABCDE", "the time");
      end if;

      report "all came out";
      std.env.finish;
   end process;
end architecture;
