# add_resources(NAME PREFIX FILE ...)
#
# Compiles the files into each program that links the target NAME. There they are called :PREFIX/FILE, without their
# folders.
function(add_resources name prefix)
    set(qrc "<RCC><qresource prefix=\"${prefix}\">\n")
    foreach(file IN LISTS ARGN)
        cmake_path(GET file FILENAME alias)
        cmake_path(ABSOLUTE_PATH file)
        string(APPEND qrc "<file alias=\"${alias}\">${file}</file>\n")
    endforeach()
    compile_resources(${name} "${qrc}</qresource></RCC>\n" ${ARGN})
endfunction()

# The same for a list as Qt's resource compiler reads it. In a project's folder like "R&D (2)" Qt's own function would
# fail, and so would AUTORCC.
function(compile_resources name qrc)
    string(REPLACE "&" "&amp;" qrc "${qrc}")
    file(GENERATE OUTPUT ${name}.qrc CONTENT "${qrc}")
    add_custom_command(OUTPUT ${name}.cpp
        COMMAND Qt6::rcc --name ${name} --output ${name}.cpp ${name}.qrc
        DEPENDS ${CMAKE_CURRENT_BINARY_DIR}/${name}.qrc ${ARGN} VERBATIM)
    add_library(${name}_data OBJECT ${name}.cpp)
    set_target_properties(${name}_data PROPERTIES AUTOMOC OFF)

    # The object file itself goes into each program: from an archive the linker would leave it out.
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE $<TARGET_OBJECTS:${name}_data>)
endfunction()
