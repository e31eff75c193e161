-- Types and functions that depend on no configuration.

library ieee;
use ieee.std_logic_1164.all;

package zmi_base_pkg is
   subtype t_word is std_logic_vector(31 downto 0);
   type t_words is array (natural range <>) of t_word;

   subtype t_group is std_logic_vector(3 downto 0);
   type t_groups is array (natural range <>) of t_group;

   type t_naturals is array (natural range <>) of natural;

   -- At least 1, so that a vector of that width exists.
   function largest(values : t_naturals) return positive;
   function next_in_ring(index : natural; size : positive) return natural;
end package;

package body zmi_base_pkg is
   function largest(values : t_naturals) return positive is
      variable result : positive := 1;
   begin
      for i in values'range loop
         if values(i) > result then
            result := values(i);
         end if;
      end loop;
      return result;
   end function;

   function next_in_ring(index : natural; size : positive) return natural is
   begin
      if index = size - 1 then
         return 0;
      end if;
      return index + 1;
   end function;
end package body;
