# How a folder becomes a library, a program or a test. Every folder is read by itself: new files need no line here.
include_guard()

if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang" OR CMAKE_CXX_COMPILER_VERSION VERSION_LESS 19)
    message(FATAL_ERROR "This needs Clang 19, not ${CMAKE_CXX_COMPILER}: remove the build's folder, and name no compiler.")
endif()

set(CMAKE_CXX_STANDARD 23)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)

# Without a build type, programs are fast and know their lines, but no variables.
if(NOT CMAKE_BUILD_TYPE AND NOT CMAKE_CXX_FLAGS MATCHES "-O")
    string(APPEND CMAKE_CXX_FLAGS " -O2 -g1")
endif()

# Editors look for the commands at the project's top: those of build/dev, or of the first build where that isn't there.
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(commands ${CMAKE_SOURCE_DIR}/compile_commands.json)
if(CMAKE_BINARY_DIR STREQUAL "${CMAKE_SOURCE_DIR}/build/dev" OR NOT EXISTS ${commands})
    execute_process(COMMAND ln -srfT ${CMAKE_BINARY_DIR}/compile_commands.json ${commands} ERROR_QUIET)
endif()

# All worktrees share what they have compiled, precompiled headers included, but for builds with a type: debuggers look
# for sources by their full paths.
set(mapped macro)
if(NOT CMAKE_BUILD_TYPE)
    set(mapped file)
    set(shared CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1)
endif()
set(CMAKE_CXX_COMPILER_LAUNCHER env ${shared} CCACHE_SLOPPINESS=pch_defines,time_macros ccache)

find_package(Threads REQUIRED)
find_package(fmt REQUIRED)
find_package(ZLIB REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(Boost 1.81 CONFIG REQUIRED COMPONENTS json)
find_package(SDL2 REQUIRED)
find_package(PNG REQUIRED)
find_package(CURL REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(PkgConfig REQUIRED)
pkg_check_modules(FONTS REQUIRED IMPORTED_TARGET freetype2 harfbuzz)
# Debian 13's HarfBuzz asks for -pthread, but a file must be compiled with the flags of its common headers. glibc needs none.
set_property(TARGET PkgConfig::FONTS PROPERTY INTERFACE_COMPILE_OPTIONS)
pkg_check_modules(BULLET REQUIRED IMPORTED_TARGET bullet)

add_library(house-fonts INTERFACE)
target_link_libraries(house-fonts INTERFACE PkgConfig::FONTS)
add_library(house-bullet INTERFACE)
target_link_libraries(house-bullet INTERFACE PkgConfig::BULLET)
add_library(house-imgui INTERFACE)
target_include_directories(house-imgui SYSTEM INTERFACE /usr/include/imgui /usr/include/imgui/backends)
target_link_libraries(house-imgui INTERFACE imgui stb)

# The standard library calls functions that it deprecates itself, std::stable_sort for one.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -Wno-deprecated-declarations -ffp-contract=off
                    -f${mapped}-prefix-map=${CMAKE_SOURCE_DIR}=.)
add_link_options(-fuse-ld=lld)

# What the compiler is told for each source, for those commands that CMake doesn't write.
string(TOUPPER "${CMAKE_BUILD_TYPE}" type)
separate_arguments(HOUSE_FLAGS UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${type}}")

# The standard library and Boost.Describe, read once for each build folder instead of once for each file. Our own headers
# stay out of it: each change of one would rebuild everything. For ccache, its bytes must be the same in all folders: so
# no source of ours is compiled, which would leave its full path, and files name it by a relative path.
set(HOUSE_COMMON_HEADERS algorithm array chrono cmath coroutine cstdint deque filesystem functional limits map memory
    mutex numbers optional ranges set span string string_view tuple typeinfo unordered_map utility variant vector)
list(TRANSFORM HOUSE_COMMON_HEADERS PREPEND "-include;" OUTPUT_VARIABLE includes)
add_custom_command(OUTPUT common.pch
    COMMAND ${CMAKE_CXX_COMPILER} ${HOUSE_FLAGS} -std=c++23 -ffp-contract=off ${includes} -Xclang -fno-pch-timestamp
            -fpch-instantiate-templates
            -MD -MT common.pch -MF common.pch.d -x c++-header ${Boost_INCLUDE_DIRS}/boost/describe.hpp -o common.pch
    DEPFILE common.pch.d VERBATIM COMMENT "Reading common headers")
add_custom_target(common-headers DEPENDS common.pch)
add_library(house-common-headers INTERFACE)
target_compile_options(house-common-headers INTERFACE "SHELL:-Xclang -fno-pch-timestamp" "SHELL:-include-pch common.pch")
add_dependencies(house-common-headers common-headers)
link_libraries(house-common-headers)

# What a player's build leaves out.
string(FIND "${CMAKE_CXX_FLAGS}" "-DHOUSE_RELEASE" released)
if(released GREATER -1)
    set(HOUSE_RELEASED ON)
else()
    set(HOUSE_RELEASED OFF)
endif()

# Beside the programs lie the resources that the build makes, and the way to those that authors write. It is relative, so
# that the project can be moved. CMake itself would count from a link by which the shell came here.
set(HOUSE_BUILT_ASSETS ${CMAKE_BINARY_DIR}/assets)
execute_process(COMMAND realpath --relative-to=${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR}/assets
                OUTPUT_VARIABLE authored OUTPUT_STRIP_TRAILING_WHITESPACE)
file(WRITE ${CMAKE_BINARY_DIR}/Authored.txt ${authored})
add_custom_target(build-info ALL
    COMMAND ${CMAKE_COMMAND} -DSOURCE=${CMAKE_SOURCE_DIR} -DTARGET=${HOUSE_BUILT_ASSETS}/BuildInfo.txt
            -DRELEASED=${HOUSE_RELEASED} -P ${CMAKE_SOURCE_DIR}/cmake/BuildInfo.cmake
    BYPRODUCTS ${HOUSE_BUILT_ASSETS}/BuildInfo.txt VERBATIM COMMENT "Naming this build")

# All resources that the build makes, all that ./play starts, and all that ./test --bench measures.
add_custom_target(resources DEPENDS build-info)
add_custom_target(play)
add_custom_target(benchmarks)

# Whatever stands on voxels or on the game reads built resources when it runs.
function(house_needs_resources target)
    if(ARGN MATCHES "voxels|game/")
        add_dependencies(${target} resources)
    endif()
endfunction()

function(house_target_name path result)
    string(REPLACE "/" "-" name ${path})
    set(${result} ${name} PARENT_SCOPE)
endfunction()

# house_room(engine/data USES engine/async LIBRARIES Boost::json): all .cpp files below the folder make one library.
# LIBRARIES stay hidden from the rooms above: their headers stand in .cpp files only.
function(house_room path)
    cmake_parse_arguments(room "" "" "USES;LIBRARIES" ${ARGN})
    house_target_name(${path} name)
    set(uses "")
    foreach(used IN LISTS room_USES)
        house_target_name(${used} usedName)
        list(APPEND uses ${usedName})
    endforeach()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${path}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/Main\\.cpp$")
    if(sources)
        add_library(${name} STATIC ${sources})
        target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
        target_link_libraries(${name} PUBLIC ${uses} PRIVATE ${room_LIBRARIES})
    else()
        add_library(${name} INTERFACE)
        target_include_directories(${name} INTERFACE ${CMAKE_SOURCE_DIR})
        target_link_libraries(${name} INTERFACE ${uses} ${room_LIBRARIES})
    endif()
    set_property(GLOBAL APPEND PROPERTY HOUSE_ROOMS ${path})
endfunction()

# house_program(skarnhold game/app): the Main.cpp of a room makes the program that ./play starts.
function(house_program name path)
    if(NOT EXISTS ${CMAKE_SOURCE_DIR}/${path}/Main.cpp)
        return()
    endif()
    house_target_name(${path} room)
    add_executable(${name} ${path}/Main.cpp)
    target_link_libraries(${name} PRIVATE ${room})
    house_needs_resources(${name} ${path})
    add_dependencies(play ${name})
endfunction()

# Each folder below `path` is a program named after it; its first line of CMake, if it needs one, is in its Uses.cmake,
# which sets `uses` to the rooms it stands on.
function(house_programs path)
    file(GLOB folders CONFIGURE_DEPENDS LIST_DIRECTORIES true ${CMAKE_SOURCE_DIR}/${path}/*)
    foreach(folder IN LISTS folders)
        if(NOT IS_DIRECTORY ${folder})
            continue()
        endif()
        get_filename_component(name ${folder} NAME)
        file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
        if(NOT sources)
            continue()
        endif()
        set(uses game/app)
        include(${folder}/Uses.cmake OPTIONAL)
        add_executable(tool-${name} ${sources})
        set_target_properties(tool-${name} PROPERTIES OUTPUT_NAME ${name})
        foreach(used IN LISTS uses)
            house_target_name(${used} usedName)
            target_link_libraries(tool-${name} PRIVATE ${usedName})
        endforeach()
        if(NOT name IN_LIST HOUSE_RECIPES)
            house_needs_resources(tool-${name} ${uses})
        endif()
    endforeach()
endfunction()

# Proves, once after each change, that what a file marks with "expected-error" doesn't compile.
function(house_refusals name)
    set(stamps "")
    foreach(file IN LISTS ARGN)
        get_filename_component(title ${file} NAME_WE)
        set(stamp ${CMAKE_BINARY_DIR}/refusals/${name}-${title})
        add_custom_command(OUTPUT ${stamp}
            COMMAND ${CMAKE_CXX_COMPILER} ${HOUSE_FLAGS} -std=c++23 -I${CMAKE_SOURCE_DIR} -fsyntax-only -Xclang -verify
                    -Xclang -verify-ignore-unexpected=note -MD -MT ${stamp} -MF ${stamp}.d ${file}
            COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
            DEPENDS ${file} DEPFILE ${stamp}.d VERBATIM COMMENT "Checking what must not compile in ${title}")
        list(APPEND stamps ${stamp})
    endforeach()
    file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/refusals)
    add_custom_target(${name}-refusals ALL DEPENDS ${stamps})
endfunction()

# tests/<room>/*.cpp make the program <room>-tests, tests/<room>/*Benchmark.cpp make <room>-bench, and
# tests/<room>/*MustNotCompile.cpp are checked for their errors.
function(house_tests)
    include(GoogleTest)
    add_library(test-support STATIC tests/support/Main.cpp tests/support/BrokenFiles.cpp tests/support/ChildProcess.cpp)
    target_link_libraries(test-support PUBLIC engine-host GTest::gtest)
    add_library(benchmark-support STATIC tests/support/HeapCount.cpp)
    target_include_directories(benchmark-support PUBLIC ${CMAKE_SOURCE_DIR})
    target_link_libraries(benchmark-support PUBLIC benchmark::benchmark_main)
    get_property(rooms GLOBAL PROPERTY HOUSE_ROOMS)
    foreach(room IN LISTS rooms)
        house_target_name(${room} name)
        file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${room}/*.cpp)
        set(benchmarks ${sources})
        list(FILTER benchmarks INCLUDE REGEX "Benchmark\\.cpp$")
        set(refusals ${sources})
        list(FILTER refusals INCLUDE REGEX "MustNotCompile\\.cpp$")
        list(FILTER sources EXCLUDE REGEX "(Benchmark|MustNotCompile)\\.cpp$")
        if(refusals)
            house_refusals(${name} ${refusals})
        endif()
        if(sources)
            add_executable(${name}-tests ${sources})
            target_link_libraries(${name}-tests PRIVATE ${name} test-support)
            house_needs_resources(${name}-tests ${room})
            gtest_discover_tests(${name}-tests DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                                 PROPERTIES TIMEOUT 320)
        endif()
        if(benchmarks)
            add_executable(${name}-bench ${benchmarks})
            target_link_libraries(${name}-bench PRIVATE ${name} engine-host benchmark-support)
            house_needs_resources(${name}-bench ${room})
            add_dependencies(benchmarks ${name}-bench)
        endif()
    endforeach()
endfunction()
