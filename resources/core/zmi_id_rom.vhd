-- The identification of the core, handed out word by word. zmi_ipir.mem has one word a line, in hexadecimal.

library ieee;
use ieee.std_logic_1164.all;
use std.textio.all;
use work.zmi_base_pkg.all;

entity zmi_id_rom is
   port (
      clk        : in  std_logic;
      word_taken : in  std_logic;
      word       : out t_word := (others => '0'));
end entity;

architecture rtl of zmi_id_rom is
   subtype t_contents is t_words(0 to 127);

   impure function read_contents return t_contents is
      file source     : text open read_mode is "zmi_ipir.mem";
      variable row    : line;
      variable result : t_contents;
   begin
      for i in result'range loop
         readline(source, row);
         hread(row, result(i));
      end loop;
      return result;
   end function;

   constant c_contents : t_contents := read_contents;
   signal address      : natural range t_contents'range := 0;
begin
   p_read : process (clk)
   begin
      if rising_edge(clk) then
         word <= c_contents(address);
         if word_taken = '1' then
            address <= next_in_ring(address, c_contents'length);
         end if;
      end if;
   end process;
end architecture;
