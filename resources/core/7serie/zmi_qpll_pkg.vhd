-- How the QPLL of GTX and GTH quads wants its feedback divider.

package zmi_qpll_pkg is
   subtype t_feedback_code is bit_vector(9 downto 0);
   function feedback_code(divider : positive) return t_feedback_code;
   function feedback_ratio(divider : positive) return bit;
end package;

package body zmi_qpll_pkg is
   function feedback_code(divider : positive) return t_feedback_code is
   begin
      case divider is
         when 16  => return "0000100000";
         when 20  => return "0000110000";
         when 32  => return "0001100000";
         when 40  => return "0010000000";
         when 64  => return "0011100000";
         when 66  => return "0101000000";
         when 80  => return "0100100000";
         when 100 => return "0101110000";
         when others =>
            report "The QPLL has no such feedback divider." severity failure;
            return "0000000000";
      end case;
   end function;

   function feedback_ratio(divider : positive) return bit is
   begin
      if divider = 66 then
         return '0';
      end if;
      return '1';
   end function;
end package body;
