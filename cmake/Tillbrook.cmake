# What every folder's CMakeLists.txt is written with.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_POSITION_INDEPENDENT_CODE OFF)

# Client and server must compute the same prices and places: no fast-math, no fused multiply-add.
add_compile_options(-Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers -Wno-psabi
  -Wno-invalid-offsetof -ffp-contract=off)
include_directories(${CMAKE_SOURCE_DIR})

option(TILLBROOK_SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)
if(TILLBROOK_SANITIZE)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined)
  add_link_options(-fsanitize=address,undefined)
endif()

option(TILLBROOK_FUZZ "Build tests/fuzz, with clang" OFF)
if(TILLBROOK_FUZZ)
  add_compile_options(-fsanitize=fuzzer-no-link,address,undefined -fno-sanitize=vptr -fno-sanitize-recover=undefined)
  add_link_options(-fsanitize=address,undefined)
endif()

if(EMSCRIPTEN)
  include(cmake/Web.cmake)
else()
  find_program(MOLD mold)
  if(MOLD)
    add_link_options(-fuse-ld=mold)
  endif()
  find_package(Threads REQUIRED)
  find_package(PkgConfig REQUIRED)
endif()

# Sources named *_desktop.cpp belong to every build but the browser's, *_web.cpp only to that one.
function(_tillbrook_sources out folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.h)
  if(EMSCRIPTEN)
    list(FILTER sources EXCLUDE REGEX "_desktop\\.cpp$")
  else()
    list(FILTER sources EXCLUDE REGEX "_web\\.cpp$")
  endif()
  list(FILTER sources EXCLUDE REGEX "/main(_web)?\\.cpp$")
  set(${out} ${sources} PARENT_SCOPE)
endfunction()

# tillbrook_library(rules LINKS base records USES Some::target): the library tb_rules of all sources
# in this folder. LINKS are folders of ours and seen by whoever links this one; USES stay inside.
function(tillbrook_library name)
  cmake_parse_arguments(A "" "" "LINKS;USES" ${ARGN})
  _tillbrook_sources(sources ${CMAKE_CURRENT_SOURCE_DIR})
  if(NOT sources)
    add_library(tb_${name} INTERFACE)
    return()
  endif()
  add_library(tb_${name} STATIC ${sources})
  set_target_properties(tb_${name} PROPERTIES LINKER_LANGUAGE CXX)
  list(TRANSFORM A_LINKS REPLACE "^tb_" "")
  list(TRANSFORM A_LINKS PREPEND "tb_")
  target_link_libraries(tb_${name} PUBLIC ${A_LINKS} PRIVATE ${A_USES})
endfunction()

# tillbrook_settings(game_lobby TILLBROOK_TERMS_PAGE): addresses given with cmake -D, as texts for its sources.
function(tillbrook_settings name)
  foreach(setting ${ARGN})
    if(${setting})
      target_compile_definitions(tb_${name} PRIVATE "${setting}=\"${${setting}}\"")
    endif()
  endforeach()
endfunction()

# tillbrook_program(tillbrook_server LINKS server): this folder's main.cpp, in the browser its main_web.cpp if there is one.
function(tillbrook_program name)
  cmake_parse_arguments(A "" "" "LINKS;USES" ${ARGN})
  list(TRANSFORM A_LINKS REPLACE "^tb_" "")
  list(TRANSFORM A_LINKS PREPEND "tb_")
  set(main main.cpp)
  if(EMSCRIPTEN AND EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/main_web.cpp)
    set(main main_web.cpp)
  endif()
  add_executable(${name} ${CMAKE_CURRENT_SOURCE_DIR}/${main})
  target_link_libraries(${name} PRIVATE ${A_LINKS} ${A_USES})
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR})
endfunction()
