# Three kinds of build:
#   Release    all optimised; the default
#   Develop    the product's own code is not optimised, so a change is there in seconds
#   Sanitize   with the address and undefined-behaviour sanitizers, and the standard library's own checks; as Develop
#              in what it optimises
if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE Release CACHE STRING "Release, Develop or Sanitize" FORCE)
endif()

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)  # a changed library does not link every program again

set(CMAKE_CXX_FLAGS_RELEASE -O2)
set(CMAKE_CXX_FLAGS_DEVELOP -O2)
set(CMAKE_CXX_FLAGS_SANITIZE "-O1 -fsanitize=address,undefined -fno-sanitize-recover=undefined -D_GLIBCXX_ASSERTIONS")
if(NOT CMAKE_BUILD_TYPE STREQUAL Release)
    set(PRODUCT_OPTIONS -O0)
endif()

# Line tables are what the log needs to name the place of an error. They come last: the version alone asks for everything.
add_compile_options(-gdwarf-4 -gline-tables-only -ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers)
add_compile_options(-Wno-deprecated-declarations)  # the standard library's own stable_sort trips over it
add_compile_options(-fPIC -fno-semantic-interposition -ftls-model=initial-exec)  # our libraries are as quick as one program
# Classes make themselves known to scenes from their source files, which no program refers to: keep every library.
add_link_options(-fuse-ld=lld -Wl,--no-as-needed -Wl,-Bsymbolic-functions)
if(NOT CMAKE_BUILD_TYPE STREQUAL Sanitize)  # the sanitizers' own symbols come with the program
    string(APPEND CMAKE_SHARED_LINKER_FLAGS " -Wl,--no-undefined")
endif()

find_program(CCACHE ccache)
if(CCACHE)
    # It need not preprocess a file or hash the precompiled header for each, and the compiler is quicker on large pages.
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
        CCACHE_DEPEND=1 CCACHE_INODECACHE=1 GLIBC_TUNABLES=glibc.malloc.hugetlb=1:glibc.malloc.top_pad=67108864
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
    add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
endif()
