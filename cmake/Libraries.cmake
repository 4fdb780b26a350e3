# The libraries of packages.txt, grouped by the level that may include them.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
pkg_check_modules(Format REQUIRED IMPORTED_TARGET fmt)
pkg_check_modules(EngineParts REQUIRED IMPORTED_TARGET
    spdlog sdl2 x11 epoxy pangocairo pangoft2 gdk-pixbuf-2.0 gio-2.0 libjpeg libcurl libzstd libxxhash)
pkg_check_modules(ServicesParts REQUIRED IMPORTED_TARGET sqlite3 libsodium openssl libcurl pangocairo)
pkg_check_modules(ContentParts REQUIRED IMPORTED_TARGET yaml-cpp assimp minizip pangocairo pangoft2)
pkg_check_modules(Bus REQUIRED gio-2.0)
pkg_check_modules(DesktopParts REQUIRED IMPORTED_TARGET webkit2gtk-4.1 x11)
find_library(EMBREE NAMES embree4 embree3 REQUIRED)

add_library(common INTERFACE)
target_include_directories(common INTERFACE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR})
target_link_libraries(common INTERFACE PkgConfig::Format Threads::Threads)

add_library(engine-libraries INTERFACE)
target_include_directories(engine-libraries SYSTEM INTERFACE /usr/include/filament-1.9)
target_link_libraries(engine-libraries INTERFACE PkgConfig::EngineParts
    filament filament_backend filament_utils ${EMBREE} meshoptimizer
    boost_json boost_stacktrace_backtrace ${CMAKE_DL_LIBS})

add_library(services-libraries INTERFACE)
target_link_libraries(services-libraries INTERFACE PkgConfig::ServicesParts)

add_library(content-libraries INTERFACE)
target_link_libraries(content-libraries INTERFACE PkgConfig::ContentParts ${EMBREE} meshoptimizer)
