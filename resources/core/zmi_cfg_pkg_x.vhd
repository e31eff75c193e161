-- The configuration of the core: its link and its capture units.

library ieee;
use ieee.std_logic_1164.all;
use work.zmi_base_pkg.all;

package zmi_cfg_pkg is
   constant c_ip_type          : natural  := <IpType>;
   constant c_cross_triggering : boolean  := <CrossTriggering> = 1;

   constant c_lanes            : positive := <LinkWidth>;
   constant c_tx_bits          : positive := <GtDataWidth>;
   constant c_rx_bits          : positive := <GtRxDataWidth>;
   constant c_full_duplex      : boolean  := <FullDuplex> = 1;  -- otherwise commands come by I2C
   constant c_ref_clk_shared   : boolean  := <RefClkShared> = 1;

   constant c_units            : positive := <NrOfCaptureUnits>;
   subtype t_by_unit is t_naturals(0 to c_units - 1);
   constant c_data_groups      : t_by_unit := <NrOfDataGroups>;
   constant c_trigger_widths   : t_by_unit := <TriggerWidths>;
   constant c_data_widths      : t_by_unit := <DataWidths>;
   constant c_fifo_depths      : t_by_unit := <FifoDepths>;
   constant c_pipes            : t_by_unit := <NrOfPipes>;

   -- The probes of all units, by unit and data group. There is room for the largest; each unit takes its low end.
   type t_unit_triggers is array (0 to largest(c_data_groups) - 1)
      of std_logic_vector(largest(c_trigger_widths) - 1 downto 0);
   type t_unit_data is array (0 to largest(c_data_groups) - 1)
      of std_logic_vector(largest(c_data_widths) - 1 downto 0);
   type t_triggers is array (0 to c_units - 1) of t_unit_triggers;
   type t_data is array (0 to c_units - 1) of t_unit_data;
   subtype t_unit_bits is std_logic_vector(0 to c_units - 1);
end package;
