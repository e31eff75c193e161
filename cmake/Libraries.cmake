# The libraries from the lowest to the highest. A library may link only to those before it;
# check_library_order() stops the configuration when one goes the other way.
set(LIBRARY_ORDER
    foundation
    widgets
    fpga_catalogue
    capturetypes
    config
    archive_manager
    fpga_transceivers
    wire
    wavefiles
    signaldb
    applianceclient
    vendortool
    amdflow
    waveviewer
    appliance
    insertion
    eco
    debugging
    scripting
    automation
    app)

function(check_library_order)
    foreach(library IN LISTS LIBRARY_ORDER)
        if(NOT TARGET ${library})
            continue()
        endif()
        list(FIND LIBRARY_ORDER ${library} place)
        get_target_property(links ${library} LINK_LIBRARIES)
        get_target_property(interfaceLinks ${library} INTERFACE_LINK_LIBRARIES)
        foreach(link IN LISTS links interfaceLinks)
            list(FIND LIBRARY_ORDER "${link}" linkPlace)
            if(linkPlace GREATER_EQUAL place)
                message(FATAL_ERROR "${library} links to ${link}, which stands above it in cmake/Libraries.cmake.")
            endif()
        endforeach()
    endforeach()
endfunction()
