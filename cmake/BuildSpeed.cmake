# What makes a build quick: libraries that compile side by side and, where they are installed, a compiler
# cache and a fast linker.

# Else the files of a library wait until all libraries that it links to are built.
set(CMAKE_AUTOGEN_ORIGIN_DEPENDS OFF)

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/through_cache.sh ${CCACHE})
    # So a debugger that is started in the project's folder finds the sources of this clone, and tests name them.
    add_compile_options(-ffile-prefix-map=${CMAKE_SOURCE_DIR}=.)
endif()

# Stops when a target is compiled with an absolute path, which would keep all its files from other clones.
function(check_definitions folder)
    get_directory_property(subfolders DIRECTORY ${folder} SUBDIRECTORIES)
    foreach(subfolder IN LISTS subfolders)
        check_definitions(${subfolder})
    endforeach()
    get_directory_property(targets DIRECTORY ${folder} BUILDSYSTEM_TARGETS)
    foreach(target IN LISTS targets)
        get_target_property(own ${target} COMPILE_DEFINITIONS)
        get_target_property(users ${target} INTERFACE_COMPILE_DEFINITIONS)
        if("${own};${users}" MATCHES "[^;]*=\"(/|\\$<TARGET_)[^;]*")
            message(FATAL_ERROR "${target} has a path among its definitions: ${CMAKE_MATCH_0}. "
                "Tests find files by InProject and InBuild (foundation/tests/standins/test_files.h).")
        endif()
    endforeach()
endfunction()

find_program(MOLD mold)
if(MOLD)
    # Without pages of its own for the code, mold 1.10 now and then makes a program that can't be loaded: when the
    # code ends just below a page, the part to be protected after relocation begins in a gap.
    add_link_options(-fuse-ld=mold LINKER:-z,separate-code)
endif()
