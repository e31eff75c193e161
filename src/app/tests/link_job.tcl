# The example design's part and link, for the open project.
select_link_configuration
set_family Kintex-7
set_package ffg900
set_speed_grade -2
set_part xc7k325tffg900-2
set_connector_type SFP
set_up_transceiver_bank 115
set_up_transceiver_lanes 0001
set_down_transceiver_lane 0001
set_clock_transceiver_bank 115
set_link_clock_source clock0
set_link_clock_frequency 125000000
set_up_line_rate 6250000000
