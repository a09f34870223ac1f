# How every library, program and test of the system is built.
#
#   kelvorane_library(NAME FOLDER... [USES lib...])   all *.cpp of the folders, their tests/ beside them
#   kelvorane_program(NAME FOLDER|FILE... [USES lib...] [IN subfolder] [TOOL])
#   kelvorane_tests(NAME FOLDER... [USES lib...])     one test program from all *.cpp of the folders
#   kelvorane_benchmark(NAME FOLDER... [USES lib...])
#
# A new source file is found by itself at the next build.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(BUILD_SHARED_LIBS ON)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release)
endif()

# The program folder runs in place and wherever it is moved or installed.
set(KELVORANE_FOLDER ${CMAKE_BINARY_DIR}/kelvorane)
set(KELVORANE_TOOLS ${CMAKE_BINARY_DIR}/tools)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${KELVORANE_FOLDER}/lib)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_SKIP_INSTALL_RPATH OFF)

add_compile_options(-Wall -Wextra -Wpedantic -Wshadow -Wconversion -Wno-sign-conversion
  -Wno-missing-field-initializers -Werror -fno-semantic-interposition)
# The same expression gives the same bits on every machine.
add_compile_options(-ffp-contract=off)
if(KELVORANE_SANITIZE)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer -g1)
  add_link_options(-fsanitize=address,undefined)
endif()

find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark QUIET)
if(KELVORANE_GUI)
  find_package(Qt6 REQUIRED COMPONENTS Widgets PrintSupport Test)
endif()
include(GoogleTest)
enable_testing()

function(kelvorane_sources out)
  set(found)
  foreach(place ${ARGN})
    if(IS_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}/${place})
      file(GLOB more CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${place}/*.cpp)
      list(APPEND found ${more})
    elseif(EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/${place})
      list(APPEND found ${CMAKE_CURRENT_SOURCE_DIR}/${place})
    endif()
  endforeach()
  set(${out} ${found} PARENT_SCOPE)
endfunction()

function(kelvorane_library name)
  cmake_parse_arguments(A "" "" "USES" ${ARGN})
  kelvorane_sources(sources ${A_UNPARSED_ARGUMENTS})
  add_library(${name} ${sources})
  set_target_properties(${name} PROPERTIES INSTALL_RPATH "$ORIGIN")
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name} PUBLIC ${A_USES})
  set(tests)
  foreach(place ${A_UNPARSED_ARGUMENTS})
    if(IS_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}/${place}/tests)
      list(APPEND tests ${place}/tests)
    endif()
  endforeach()
  if(tests)
    kelvorane_tests(${name}_tests ${tests} USES ${name})
  endif()
endfunction()

function(kelvorane_program name)
  cmake_parse_arguments(A "TOOL" "IN" "USES" ${ARGN})
  kelvorane_sources(sources ${A_UNPARSED_ARGUMENTS})
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${A_USES})
  if(A_TOOL)
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${KELVORANE_TOOLS})
  else()
    set(up "")
    if(A_IN)
      set(up "/..")
    endif()
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${KELVORANE_FOLDER}/${A_IN}
      INSTALL_RPATH "$ORIGIN${up}/lib")
  endif()
endfunction()

function(kelvorane_tests name)
  cmake_parse_arguments(A "" "" "USES" ${ARGN})
  kelvorane_sources(sources ${A_UNPARSED_ARGUMENTS})
  if(NOT sources)
    return()
  endif()
  add_executable(${name} ${sources} ${CMAKE_SOURCE_DIR}/tests/support/test_main.cpp)
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
  target_compile_definitions(${name} PRIVATE KELVORANE_SOURCE="${CMAKE_SOURCE_DIR}"
    KELVORANE_FOLDER="${KELVORANE_FOLDER}" KELVORANE_TOOLS="${KELVORANE_TOOLS}")
  target_link_libraries(${name} PRIVATE ${A_USES} GTest::gtest)
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 300)
endfunction()

# Benchmarks are tools: built, never run by the tests.
function(kelvorane_benchmark name)
  if(NOT TARGET benchmark::benchmark_main OR KELVORANE_SANITIZE)
    return()
  endif()
  cmake_parse_arguments(A "" "" "USES" ${ARGN})
  kelvorane_sources(sources ${A_UNPARSED_ARGUMENTS})
  if(NOT sources)
    return()
  endif()
  kelvorane_program(${name} ${A_UNPARSED_ARGUMENTS} TOOL USES ${A_USES} benchmark::benchmark benchmark::benchmark_main)
endfunction()

# What programs read at run time stands in resources/ as it goes into the program folder.
function(kelvorane_install)
  file(GLOB_RECURSE data CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/*)
  set(stamp ${CMAKE_BINARY_DIR}/resources.stamp)
  add_custom_command(OUTPUT ${stamp} DEPENDS ${data}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${CMAKE_SOURCE_DIR}/resources ${KELVORANE_FOLDER}
    COMMAND ${CMAKE_COMMAND} -E touch ${stamp} VERBATIM)
  add_custom_target(resources ALL DEPENDS ${stamp})
  install(DIRECTORY ${KELVORANE_FOLDER}/ DESTINATION . USE_SOURCE_PERMISSIONS)
endfunction()
