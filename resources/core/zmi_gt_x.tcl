# Creates the wizard's IP for all lanes of an UltraScale or UltraScale+ part. generate_ip.tcl sources this.

create_ip -name gtwizard_ultrascale -vendor xilinx.com -library ip -module_name zmi_gt
set_property -dict {
    CONFIG.GT_TYPE               {<GT_TYPE>}
    CONFIG.CHANNEL_ENABLE        {<CHANNEL_ENABLE>}
    CONFIG.FREERUN_FREQUENCY     {<FREERUN_FREQUENCY>}
    CONFIG.TX_MASTER_CHANNEL     {<TX_MASTER_CHANNEL>}
    CONFIG.TX_PLL_TYPE           {<TX_PLL_TYPE>}
    CONFIG.TX_LINE_RATE          {<TX_LINE_RATE>}
    CONFIG.TX_REFCLK_FREQUENCY   {<TX_REFCLK_FREQUENCY>}
    CONFIG.TX_REFCLK_SOURCE      {<TX_REFCLK_SOURCE>}
    CONFIG.TX_USER_DATA_WIDTH    {<TX_USER_DATA_WIDTH>}
    CONFIG.TX_INT_DATA_WIDTH     {<TX_INT_DATA_WIDTH>}
    CONFIG.TXPROGDIV_FREQ_SOURCE {<TXPROGDIV_FREQ_SOURCE>}
    CONFIG.TXPROGDIV_FREQ_VAL    {<TXPROGDIV_FREQ_VAL>}
    CONFIG.RX_MASTER_CHANNEL     {<RX_MASTER_CHANNEL>}
    CONFIG.RX_PLL_TYPE           {<RX_PLL_TYPE>}
    CONFIG.RX_LINE_RATE          {<RX_LINE_RATE>}
    CONFIG.RX_REFCLK_FREQUENCY   {<RX_REFCLK_FREQUENCY>}
    CONFIG.RX_REFCLK_SOURCE      {<RX_REFCLK_SOURCE>}
    CONFIG.RX_USER_DATA_WIDTH    {<RX_USER_DATA_WIDTH>}
    CONFIG.RX_INT_DATA_WIDTH     {<RX_INT_DATA_WIDTH>}
    CONFIG.RX_EQ_MODE            {<RX_EQ_MODE>}
    CONFIG.RX_JTOL_FC            {<RX_JTOL_FC>}
    CONFIG.INS_LOSS_NYQ          {<INS_LOSS_NYQ>}
    CONFIG.ENABLE_OPTIONAL_PORTS {gtrefclk0_in gtrefclk00_in gtrefclk01_in txdiffctrl_in}
} [get_ips zmi_gt]
