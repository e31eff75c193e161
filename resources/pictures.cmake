# The pictures of the program: the name that the code uses (":/" before it), the drawing in icons/, and the width
# in pixels at which it is shown most. Every picture is also made at twice that width, for dense screens.
set(PICTURES
    # Main window
    "images/ZembrelRuvir-PC-Icon.png"            ruvir_client       128
    "images/banner/Zembrel-Client-TopLeftBanner.png" banner_name    360
    "images/banner/BannerRightMid.png"           banner_waves       640
    "images/About/ZembrelRuvir-Client-About.png" about              425
    "images/Menu_Toolbar/NewProject.png"         new_project         24
    "images/Menu_Toolbar/OpenProject.png"        open_project        24
    "images/Menu_Toolbar/SaveProject.png"        save                24
    "images/Menu_Toolbar/SaveAs.png"             save_as             24
    "images/Menu_Toolbar/ConnectRuvir.png"       connect_device      24
    "images/Menu_Toolbar/Settings.png"           administration      24
    "images/Menu_Toolbar/cpu.png"                firmware_update     24
    "images/Menu_Toolbar/DownloadFile.png"       remote_files        24
    "images/Menu_Toolbar/Emergency.png"          recovery            24
    "images/Menu_Toolbar/CoreKalvion.png"        core_insertion      24
    "images/Menu_Toolbar/Analyzer.png"           design_debugging    24
    "images/ram.png"                             memory              24
    "images/Welcome/Openproject.png"             open_project        64
    "images/Welcome/OpenRecentProject.png"       recent_project      64
    "images/Welcome/Documentation.png"           documentation       64
    "images/Welcome/Support.png"                 knowledge_base      64
    "images/Status/Good.png"                     good                16
    "images/Status/NotGood.png"                  not_good            16
    "images/Status/Error.png"                    error               16

    # Core insertion
    "images/CoreInsertion/FlowArrow"             flow_arrow          16
    "images/CoreInsertion/RunCoreInsertion.png"  insert_core         48
    "images/CoreInsertion/Stop.png"              stop                48
    "images/Minimal perception/gtk-close.png"    close               14
    "images/gear_grey_48x48.png"                 settings            48
    "images/rightarrow.png"                      arrow_right         12
    "images/2rightarrow.png"                     double_right        12
    "images/2leftarrow.png"                      double_left         12
    "images/leftarrow.png"                       arrow_left          12
    "images/info.png"                            information         48
    "images/super-mono-basic/information_basic_blue.png"             information    16
    "images/super-mono-basic/exclamation-circle_basic_yellow.png"    warning_circle 16
    "images/super-mono-basic/exclamation-circle-frame_basic_red.png" error          16
    "images/super-mono-basic/light-bulb_basic_yellow.png"            hint           16

    # Design debugging
    "images/Analyzer/RunWithTrigger.png"         run_with_trigger    20
    "images/Analyzer/RunImmediately.png"         run                 20
    "images/Analyzer/Stop.png"                   stop                20
    "images/Analyzer/DownloadWaves.png"          download_waves      20
    "images/Analyzer/Add.png"                    add                 16
    "images/Analyzer/RemoveNotGood.png"          remove              16
    "images/GlyphPack/double-arrow-left.png"     double_left         10
    "images/GlyphPack/double-arrow-right.png"    double_right        10
    "images/momentum/pencil.png"                 pencil              20
    "images/momentum/tag-blue.png"               tag                 20
    "images/data groups/mux-4-input.png"         multiplexer         30

    # Later changes of an inserted core
    "images/ECO/cell.png"                        cell                16
    "images/ECO/net.png"                         net                 16
    "images/ECO/bus.png"                         bus                 16

    # Wave viewer
    "images/Korvan_96.png"                       wave_viewer         96
    "images/KorvanIcon.ico"                      wave_viewer         32
    "images/icons/Load.png"                      load_waves          24
    "images/icons/Reload.png"                    reload              24
    "images/icons/SaveFormatting.png"            export_settings     24
    "images/icons/LoadFormatting.png"            import_settings     24
    "images/icons/Export.png"                    export_waves        24
    "images/icons/SelectSignals.png"             select_signals      24
    "images/icons/ZoomFull.png"                  zoom_full           24
    "images/icons/ZoomIn.png"                    zoom_in             24
    "images/icons/ZoomOut.png"                   zoom_out            24
    "images/icons/ZoomLast.png"                  zoom_last           24
    "images/icons/AddCursor.png"                 add_marker          24
    "images/icons/RemoveCursor.png"              remove_marker       24
    "images/icons/LockCursor.png"                lock_marker         24
    "images/icons/Magnet.png"                    snap                24
    "images/icons/SearchSignal.png"              find_signal         24
    "images/icons/SearchValue.png"               find_value          24
    "images/icons/GoToSignal.png"                go_to_sample        24
    "images/icons/BackwardSearch.png"            previous_event      24
    "images/icons/ForwardSearch.png"             next_event          24
    "images/icons/Settings.png"                  settings            24
    "images/icons/Squeeze.png"                   squeeze             16
    "images/icons/Error.png"                     error               16
    "images/icons/group_collapsed.png"           group_collapsed     16
    "images/icons/group_expanded.png"            group_expanded      16
    "images/arrow-right.png"                     arrow_right         14
    "images/arrow-down.png"                      arrow_down          14
    "images/single-bit.png"                      single_bit          14

    # Appliance panels
    "ZemBaseIcons/resources/icons/circle-32-green.png"  lamp_green   32
    "ZemBaseIcons/resources/icons/circle-32-orange.png" lamp_orange  32
    "ZemBaseIcons/resources/icons/circle-32-red.png"    lamp_red     32
    "ZemBaseIcons/resources/icons/gear.png"             settings     32
    "icons/error-32.png"                         error               32
    "icons/warning_exclamation.png"              warning             64

    # Shared widgets and the style sheet
    "ZemBaseIcons/resources/icons/eye-on.png"    eye                 16
    "ZemBaseIcons/resources/icons/eye-off.png"   eye_off             16
    "images/Handles/dots_ver_16.png"             dots_vertical        5
    "images/Handles/dots_hor_16.png"             dots_horizontal     32
    "styles/question.png"                        question            48
    "styles/information.png"                     information         48
    "styles/warning.png"                         warning             48
    "styles/error.png"                           error               48
    "styles/check.png"                           check               12
    "styles/partly.png"                          partly              12
    "styles/radio.png"                           radio               12
    "styles/chevron_down.png"                    chevron_down        12
    "styles/chevron_up.png"                      chevron_up          12
    "styles/chevron_right.png"                   chevron_right       12)
