# What makes a build quick: libraries that compile side by side and, where they are installed, a compiler
# cache and a fast linker.

# Else the files of a library wait until all libraries that it links to are built.
set(CMAKE_AUTOGEN_ORIGIN_DEPENDS OFF)

find_program(CCACHE ccache)
if(CCACHE)
    # A precompiled header is only cached when these differences are allowed.
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()
