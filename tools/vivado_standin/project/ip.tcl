# The catalogue, and the IP of a project. An IP is its settings and no more: in a synthesis it stays a black box.

kind ip CONFIG.*

# IP -> the patterns of its settings
variable catalogue {
    gtwizard {
        gt_val_?x_pll gt0_val_?x_line_rate gt0_val_?x_reference_clock gt0_val_?x_data_width gt0_val_cpll_fbdiv
        gt0_val_cpll_fbdiv_45 gt0_val_cpll_refclk_div gt0_val_cpll_?xout_div gt0_val_dfe_mode gt0_val_drp_clock
    }
    gtwizard_ultrascale {
        GT_TYPE CHANNEL_ENABLE INS_LOSS_NYQ ?X_MASTER_CHANNEL ?X_PLL_TYPE ?X_LINE_RATE ?X_REFCLK_FREQUENCY
        ?X_REFCLK_SOURCE ?X_USER_DATA_WIDTH ?X_INT_DATA_WIDTH RX_EQ_MODE RX_JTOL_FC FREERUN_FREQUENCY
        TXPROGDIV_FREQ_SOURCE TXPROGDIV_FREQ_VAL ENABLE_OPTIONAL_PORTS
    }
    vio {C_NUM_PROBE_IN C_NUM_PROBE_OUT C_PROBE_OUT?_WIDTH C_EN_PROBE_IN_ACTIVITY}
    gt_bridge_ip {GT_TYPE BYPASS_MODE IP_NO_OF_LANES IP_LR0_SETTINGS}
    gt_quad_base GT_TYPE
    bufg_gt {}
    util_reduced_logic {C_OPERATION C_SIZE}
    xlconcat NUM_PORTS
}

# setting, in capitals -> the only values that it takes
variable choices {
    GT0_VAL_CPLL_FBDIV {1 2 3 4 5}
    GT0_VAL_CPLL_FBDIV_45 {4 5}
    GT0_VAL_CPLL_REFCLK_DIV {1 2}
}

proc NeedInCatalogue {vendor library ip} {
    variable catalogue
    if {$vendor ne "xilinx.com" || $library ne "ip" || ![dict exists $catalogue $ip]} {
        Fail "The catalogue has no IP '$vendor:$library:$ip'."
    }
}

proc CheckSetting {ip key value} {
    variable catalogue
    variable choices
    set setting [string range $key [string length CONFIG.] end]
    if {![MatchesAny [dict get $catalogue $ip] $setting]} {
        Fail "The IP '$ip' has no setting '$key'."
    }
    if {$value eq {} || [regexp {<\w+>} $value] ||
        ([dict exists $choices $setting] && $value ni [dict get $choices $setting])} {
        Fail "'$value' is no value for '$key'."
    }
}

on_setting ip { CheckSetting [Stored ip $name IPDEF] $key $value }

project_command get_ipdefs {} {{pattern *}} {
    variable catalogue
    Found ipdef [lsearch -all -inline [lmap ip [dict keys $catalogue] {string cat xilinx.com:ip: $ip :1.0}] $pattern]
}

project_command create_ip {-name= -vendor= -library= -version= -module_name=} {} {
    NeedInCatalogue [Required vendor] [Required library] [Required name]
    set module [Add ip [Required module_name] [list IPDEF $opt(name)]]
    set folder [file join [ProjectFolder srcs] ip $module]
    file mkdir $folder
    Result file [list [AddFile [WriteFile $folder/$module.xci "An IP of the stand-in: $opt(name)"] sources_1]]
}

query project ip

project_command generate_target {} {targets objects} {
    Objects {ip file} $objects
    return
}
