# The folders of src/ from the lowest to the highest: the libraries, and the folders of the wave viewer.
# Each may include and link only those before it. check_library_order() stops the configuration when a link
# goes the other way, and CheckIncludes.cmake stops ./test when an include does.
set(FOLDER_ORDER
    foundation
    foundation/widgets
    fpga/catalogue
    capturetypes
    config
    config/archive_manager
    fpga/transceivers
    wire
    wavefiles
    signaldb
    rawcapture
    applianceclient
    vendortool
    amdflow
    waveviewer/actions
    waveviewer/model
    waveviewer/settings
    waveviewer/exchange
    waveviewer/display
    waveviewer/triggerview
    waveviewer/dialogs
    waveviewer/interaction
    waveviewer/script
    waveviewer/shell
    waveviewer
    zpserver
    appliance
    eco
    insertion
    debugging
    scripting
    automation
    app)

# The place in that order of a path below src/; -1 for one that is in none of the folders.
function(place_in_order path result)
    list(FIND FOLDER_ORDER "${path}" place)
    cmake_path(GET path PARENT_PATH parent)
    if(place EQUAL -1 AND parent AND NOT parent STREQUAL path)
        place_in_order("${parent}" place)
    endif()
    set(${result} ${place} PARENT_SCOPE)
endfunction()

function(check_library_order)
    set(src ${CMAKE_SOURCE_DIR}/src)
    foreach(folder IN LISTS FOLDER_ORDER)
        if(NOT EXISTS ${src}/${folder}/CMakeLists.txt)
            continue()
        endif()
        place_in_order(${folder} place)
        get_directory_property(libraries DIRECTORY ${src}/${folder} BUILDSYSTEM_TARGETS)
        foreach(library IN LISTS libraries)
            get_target_property(links ${library} LINK_LIBRARIES)
            get_target_property(interfaceLinks ${library} INTERFACE_LINK_LIBRARIES)
            foreach(link IN LISTS links interfaceLinks)
                if(NOT TARGET ${link})
                    continue()
                endif()
                get_target_property(imported ${link} IMPORTED)
                get_target_property(linkFolder ${link} SOURCE_DIR)
                cmake_path(RELATIVE_PATH linkFolder BASE_DIRECTORY ${src})
                place_in_order(${linkFolder} linkPlace)
                if(NOT imported AND linkPlace GREATER place)
                    message(FATAL_ERROR "${library} links to ${link}, which comes after it in cmake/Libraries.cmake.")
                endif()
            endforeach()
        endforeach()
    endforeach()
endfunction()
