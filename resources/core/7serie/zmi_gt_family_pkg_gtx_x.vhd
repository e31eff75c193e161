-- The dividers of the GTX transceivers.

package zmi_gt_family_pkg is
   constant c_pll_ref_clk_div  : positive := <PllRefClkDiv>;
   constant c_pll_fb_div       : positive := <PllFbDiv>;
   constant c_pll_fb_div_45    : positive := <PllFbDiv45>;
   constant c_tx_out_div       : positive := <TxOutDiv>;
   constant c_rx_out_div       : positive := <RxOutDiv>;
   constant c_tx_clk25_div     : positive := <TxClk25Div>;
   constant c_rx_clk25_div     : positive := <RxClk25Div>;

   constant c_qpll_ref_clk_div : positive := <QPllRefClkDiv>;
   constant c_qpll_fb_div      : positive := <QPllFbDiv>;
   constant c_qpll_cfg         : bit_vector(27 downto 0) := <QPllCfg>;
end package;
