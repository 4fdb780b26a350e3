# Compiles every NAME.mat below a folder and makes its bytes includable:
#
#     constexpr std::uint8_t package[]{
#     #include "materials/NAME.inc"
#     };
#
# A material may #include files that end in .glsl.
if(CMAKE_SCRIPT_MODE_FILE)
    file(READ ${FROM} bytes HEX)
    string(REGEX REPLACE "(..)" "0x\\1," bytes "${bytes}")
    file(WRITE ${TO} "${bytes}\n")
    return()
endif()

find_program(MATC matc REQUIRED)

function(add_materials target folder)
    file(GLOB_RECURSE materials CONFIGURE_DEPENDS ${folder}/*.mat)
    file(GLOB_RECURSE shared CONFIGURE_DEPENDS ${folder}/*.glsl)
    set(generated ${CMAKE_BINARY_DIR}/generated)
    file(MAKE_DIRECTORY ${generated}/materials)
    foreach(material ${materials})
        cmake_path(GET material STEM name)
        set(out ${generated}/materials/${name})
        add_custom_command(OUTPUT ${out}.inc DEPENDS ${material} ${shared}
            COMMAND ${MATC} -p desktop -a opengl -o ${out}.filamat ${material}
            COMMAND ${CMAKE_COMMAND} -DFROM=${out}.filamat -DTO=${out}.inc -P ${CMAKE_CURRENT_FUNCTION_LIST_FILE}
            COMMENT "Compiling material ${name}")
        target_sources(${target} PRIVATE ${out}.inc)
    endforeach()
    target_include_directories(${target} PRIVATE ${generated})
endfunction()
