# Connecting shared reference clock
connect_net -hier -net $buf_net -objects [get_pins <core>/gt_RefClk_buf_o]
connect_net -hier -net $odiv2_net -objects [get_pins <core>/gt_RefClk_buf_odiv2]

