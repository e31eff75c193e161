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
    # Without pages of its own for the code, mold 1.10 now and then makes a program that can't be loaded: when the
    # code ends just below a page, the part to be protected after relocation begins in a gap.
    add_link_options(-fuse-ld=mold LINKER:-z,separate-code)
endif()
