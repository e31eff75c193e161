-- The registers. A command has the address in its upper half and the value in its lower:
--   0001         the number of the last ECO
--   0100 + unit  the data group that the unit stores

library ieee;
use ieee.std_logic_1164.all;
use ieee.numeric_std.all;
use work.zmi_base_pkg.all;

entity zmi_registers is
   generic (g_units : positive);
   port (
      clk           : in  std_logic;
      command       : in  t_word;
      command_valid : in  std_logic;
      eco_id        : out std_logic_vector(15 downto 0);
      data_groups   : out t_groups(0 to g_units - 1) := (others => (others => '0')));
end entity;

architecture rtl of zmi_registers is
   -- An ECO finds these flip-flops by their name, and ties their inputs to its number.
   signal reg_eco_id : std_logic_vector(15 downto 0) := (others => '0');
   attribute keep : string;
   attribute keep of reg_eco_id : signal is "true";

   alias address : std_logic_vector(15 downto 0) is command(31 downto 16);
begin
   p_write : process (clk)
   begin
      if rising_edge(clk) then
         if command_valid = '1' and address = x"0001" then
            reg_eco_id <= command(15 downto 0);
         end if;
         for i in data_groups'range loop
            if command_valid = '1' and address = std_logic_vector(to_unsigned(16#100# + i, 16)) then
               data_groups(i) <= command(t_group'range);
            end if;
         end loop;
      end if;
   end process;

   eco_id <= reg_eco_id;
end architecture;
