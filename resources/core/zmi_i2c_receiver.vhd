-- Makes a command of every 32 bits after a start condition, the highest first. It never acknowledges.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_base_pkg.all;

entity zmi_i2c_receiver is
   port (
      clk           : in    std_logic;  -- much faster than scl
      scl           : in    std_logic;
      sda           : inout std_logic;
      command       : out   t_word    := (others => '0');
      command_valid : out   std_logic := '0');
end entity;

architecture rtl of zmi_i2c_receiver is
   component IOBUF is
      port (I, T : in std_logic; O : out std_logic; IO : inout std_logic);
   end component;

   signal pins     : std_logic_vector(1 downto 0);  -- scl, sda
   signal now      : std_logic_vector(1 downto 0);
   signal before   : std_logic_vector(1 downto 0) := "11";
   signal received : natural range 0 to 31 := 0;
begin
   pins(1) <= scl;
   i_sda : IOBUF port map (I => '0', T => '1', O => pins(0), IO => sda);

   i_pins : entity work.zmi_sync
      generic map (g_bits => 2)
      port map (clk => clk, value_in => pins, value_out => now);

   p_receive : process (clk)
   begin
      if rising_edge(clk) then
         before <= now;
         command_valid <= '0';
         if before = "11" and now = "10" then
            received <= 0;
         elsif before(1) = '0' and now(1) = '1' then
            command  <= command(30 downto 0) & now(0);
            received <= next_in_ring(received, 32);
            if received = 31 then
               command_valid <= '1';
            end if;
         end if;
      end if;
   end process;
end architecture;
