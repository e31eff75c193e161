-- Writes the probes of the selected data group into a ring memory, and hands out that memory word by word.

library ieee;
use ieee.std_logic_1164.all;
use ieee.numeric_std.all;
use work.zmi_base_pkg.all;

entity zmi_capture_unit is
   generic (
      g_groups : positive;
      g_width  : positive;
      g_depth  : positive;
      g_pipes  : natural);
   port (
      clk          : in  std_logic;
      probes       : in  std_logic_vector(g_groups * g_width - 1 downto 0);  -- group 0 at the low end
      event_enable : in  std_logic;
      event_in     : in  std_logic;
      event_out    : out std_logic := '0';

      data_group   : in  t_group;  -- from any clock

      -- The next word is there three cycles after one was taken.
      read_clk     : in  std_logic;
      word_taken   : in  std_logic;
      word         : out t_word := (others => '0'));
end entity;

architecture rtl of zmi_capture_unit is
   constant c_words : positive := (g_width + 31) / 32;

   subtype t_sample is std_logic_vector(g_width - 1 downto 0);
   type t_samples is array (natural range <>) of t_sample;

   signal selected      : t_group;
   signal pipe          : t_samples(0 to g_pipes);
   signal memory        : t_samples(0 to g_depth - 1);
   signal write_address : natural range 0 to g_depth - 1 := 0;
   signal read_address  : natural range 0 to g_depth - 1 := 0;
   signal sample        : t_sample;
   signal sample_words  : t_words(0 to c_words - 1);
   signal word_index    : natural range 0 to c_words - 1 := 0;

   -- Block memory keeps its two clocks apart.
   attribute ram_style : string;
   attribute ram_style of memory : signal is "block";
begin
   event_out <= event_in and event_enable when rising_edge(clk);

   i_group : entity work.zmi_sync
      generic map (g_bits => t_group'length)
      port map (clk => clk, value_in => data_group, value_out => selected);

   p_select : process (all)
   begin
      pipe(0) <= probes(g_width - 1 downto 0);
      for i in 1 to g_groups - 1 loop
         if unsigned(selected) = i then
            pipe(0) <= probes((i + 1) * g_width - 1 downto i * g_width);
         end if;
      end loop;
   end process;

   g_pipe : for i in 1 to g_pipes generate
      pipe(i) <= pipe(i - 1) when rising_edge(clk);
   end generate;

   p_write : process (clk)
   begin
      if rising_edge(clk) then
         memory(write_address) <= pipe(g_pipes);
         write_address <= next_in_ring(write_address, g_depth);
      end if;
   end process;

   g_word : for i in sample_words'range generate
      sample_words(i) <= t_word(resize(unsigned(sample(minimum(32 * i + 31, g_width - 1) downto 32 * i)), 32));
   end generate;

   p_read : process (read_clk)
   begin
      if rising_edge(read_clk) then
         sample <= memory(read_address);
         word   <= sample_words(word_index);
         if word_taken = '1' then
            word_index <= next_in_ring(word_index, c_words);
            if word_index = c_words - 1 then
               read_address <= next_in_ring(read_address, g_depth);
            end if;
         end if;
      end if;
   end process;
end architecture;
