# add_library_test(NAME LIBRARY [WITHOUT_WINDOWS] [THREADS] SOURCES ... [LINK ...] [TIMEOUT seconds])
#
# One test program of a library. `./test LIBRARY` builds and runs the tests of that library.
# WITHOUT_WINDOWS: doesn't link Qt6::Widgets, and so takes the smaller precompiled header.
# THREADS: hands work over by the standard library alone, so that the thread sanitizer can judge it.
function(add_library_test name library)
    cmake_parse_arguments(TEST "WITHOUT_WINDOWS;THREADS" "TIMEOUT" "SOURCES;LINK" ${ARGN})
    add_executable(${name} ${TEST_SOURCES})
    target_link_libraries(${name} PRIVATE ${library} ${TEST_LINK} Qt6::Test)
    if(TEST_WITHOUT_WINDOWS)
        target_precompile_headers(${name} REUSE_FROM qt_headers)
    else()
        target_precompile_headers(${name} REUSE_FROM widget_headers)
    endif()
    # A test includes its own meta-object, so this file is empty; with the header it would still take seconds.
    set_source_files_properties(${CMAKE_CURRENT_BINARY_DIR}/${name}_autogen/mocs_compilation.cpp
        PROPERTIES SKIP_PRECOMPILE_HEADERS ON)
    add_test(NAME ${name} COMMAND ${name})

    set(groups ${library})
    if(TEST_THREADS)
        list(APPEND groups threads)
    endif()
    if(NOT TEST_TIMEOUT)
        set(TEST_TIMEOUT 300)
    endif()
    # Settings and data of the user who runs the tests stay untouched, and those of a lab unknown.
    set(home ${CMAKE_BINARY_DIR}/test-home/${name})
    set_tests_properties(${name} PROPERTIES
        LABELS "${groups}"
        TIMEOUT ${TEST_TIMEOUT}
        ENVIRONMENT "QT_QPA_PLATFORM=offscreen;HOME=${home};XDG_CONFIG_HOME=${home}/config;XDG_CONFIG_DIRS=${home}/config;XDG_DATA_HOME=${home}/data;XDG_CACHE_HOME=${home}/cache;XDG_RUNTIME_DIR=${home};TSAN_OPTIONS=suppressions=${CMAKE_SOURCE_DIR}/cmake/thread_sanitizer.txt")
    file(MAKE_DIRECTORY ${home})
    file(CHMOD ${home} PERMISSIONS OWNER_READ OWNER_WRITE OWNER_EXECUTE)

    foreach(group IN LISTS groups)
        if(NOT TARGET ${group}_tests)
            add_custom_target(${group}_tests)
        endif()
        add_dependencies(${group}_tests ${name})
    endforeach()
endfunction()

# add_tcl_test(NAME GROUP SCRIPT [ARGUMENT ...])
#
# A test that is a Tcl script of the current folder. `./test GROUP` runs it.
function(add_tcl_test name group script)
    add_test(NAME ${name} COMMAND tclsh ${CMAKE_CURRENT_SOURCE_DIR}/${script} ${ARGN})
    set_tests_properties(${name} PROPERTIES LABELS ${group} TIMEOUT 300)
    if(NOT TARGET ${group}_tests)
        add_custom_target(${group}_tests)
    endif()
endfunction()
