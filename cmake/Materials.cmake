# Compiles every NAME.mat below a folder and makes its bytes includable:
#
#     constexpr std::uint8_t package[]{
#     #include "materials/NAME.inc"
#     };
#
# "materials/All.inc" lists them all by name. A material may #include files that end in .glsl. A NAME.mat.in is
# compiled for each way of blending, as NAME_opaque, NAME_cutout and NAME_see_through, each with _fine and _draft after it.
if(CMAKE_SCRIPT_MODE_FILE)
    file(READ ${FROM} bytes HEX)
    string(REGEX REPLACE "(..)" "0x\\1," bytes "${bytes}")
    file(WRITE ${TO} "${bytes}\n")
    return()
endif()

find_program(MATC matc REQUIRED)

# Makes the bytes of any file includable, as "NAME.inc".
function(add_bytes target file)
    cmake_path(GET file FILENAME name)
    set(out ${CMAKE_BINARY_DIR}/generated/${name}.inc)
    add_custom_command(OUTPUT ${out} DEPENDS ${file} VERBATIM
        COMMAND ${CMAKE_COMMAND} -DFROM=${CMAKE_SOURCE_DIR}/${file} -DTO=${out} -P ${CMAKE_CURRENT_FUNCTION_LIST_FILE})
    target_sources(${target} PRIVATE ${out})
    target_include_directories(${target} PRIVATE ${CMAKE_BINARY_DIR}/generated)
endfunction()

function(add_materials target folder)
    file(GLOB_RECURSE materials CONFIGURE_DEPENDS ${folder}/*.mat)
    file(GLOB_RECURSE shared CONFIGURE_DEPENDS ${folder}/*.glsl)
    set(generated ${CMAKE_BINARY_DIR}/generated)
    file(MAKE_DIRECTORY ${generated}/materials)
    file(GLOB_RECURSE templates CONFIGURE_DEPENDS ${folder}/*.mat.in)
    set(kinds OPAQUE CUTOUT SEE_THROUGH)
    set(blendings opaque opaque transparent)
    foreach(template ${templates})
        cmake_path(GET template STEM name)
        cmake_path(GET template PARENT_PATH beside)
        file(GLOB included ${beside}/*.glsl)
        foreach(file ${included})
            configure_file(${file} ${generated}/materials COPYONLY)
        endforeach()
        foreach(kind blending IN ZIP_LISTS kinds blendings)
            foreach(effort FINE DRAFT)
                string(TOLOWER ${name}_${kind}_${effort} variant)
                configure_file(${template} ${generated}/materials/${variant}.mat @ONLY)
                list(APPEND materials ${generated}/materials/${variant}.mat)
            endforeach()
        endforeach()
    endforeach()
    foreach(material ${materials})
        cmake_path(GET material STEM name)
        string(APPEND arrays "constexpr std::uint8_t ${name}_package[]{\n#include \"${name}.inc\"\n};\n")
        string(APPEND table "{\"${name}\", ${name}_package},\n")
        set(out ${generated}/materials/${name})
        add_custom_command(OUTPUT ${out}.inc DEPENDS ${material} ${shared} VERBATIM
            COMMAND ${MATC} -p desktop -a opengl -o ${out}.filamat ${material}
            COMMAND ${CMAKE_COMMAND} -DFROM=${out}.filamat -DTO=${out}.inc -P ${CMAKE_CURRENT_FUNCTION_LIST_FILE}
            COMMENT "Compiling material ${name}")
        target_sources(${target} PRIVATE ${out}.inc)
    endforeach()
    file(CONFIGURE OUTPUT ${generated}/materials/All.inc @ONLY
        CONTENT "@arrays@constexpr std::pair<std::string_view, ByteView> compiledMaterials[]{\n@table@};\n")
    target_include_directories(${target} PRIVATE ${generated})
endfunction()
