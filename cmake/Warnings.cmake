add_compile_options(-Wall -Wextra)
if(WARNINGS_AS_ERRORS)
    add_compile_options(-Werror)
endif()

if(SANITIZER)
    add_compile_options(-fsanitize=${SANITIZER} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${SANITIZER})
endif()
