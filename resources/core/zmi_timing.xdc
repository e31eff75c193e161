# Values cross clocks only through the memories and through zmi_sync.
set_false_path -to [get_pins -hierarchical -filter {NAME =~ */sync_first_reg*/D}]
