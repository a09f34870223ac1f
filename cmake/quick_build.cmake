# What keeps the build quick: a compiler cache that checkouts share, a fast linker, and precompiled headers.

find_program(CCACHE ccache)
if(CCACHE)
  # Paths below the checkout's parent count as relative ones, so the same file in another checkout is found.
  get_filename_component(checkouts ${CMAKE_SOURCE_DIR} DIRECTORY)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${checkouts} CCACHE_NOHASHDIR=1
    CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1
    CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()
# A change inside a shared library links nothing else again.
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)
# Programs are compiled as libraries are, since they share their precompiled headers.
set(CMAKE_CXX_COMPILE_OPTIONS_PIE -fPIC)
# Compiling a test takes far longer than running it.
set(KELVORANE_TEST_OPTIONS -Og)

set(standard_headers <algorithm> <array> <cmath> <cstddef> <cstdint> <cstring> <functional> <limits> <map> <memory>
  <numbers> <numeric> <optional> <set> <span> <stdexcept> <string> <string_view> <unordered_map> <unordered_set>
  <utility> <variant> <vector>)

# Compiles headers once for all targets that name the set in kelvorane_precompiled().
function(kelvorane_header_set name)
  cmake_parse_arguments(A "" "" "HEADERS;USES;OPTIONS" ${ARGN})
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/${name}_headers.cpp CONTENT "")
  add_library(${name}_headers OBJECT ${CMAKE_BINARY_DIR}/${name}_headers.cpp)
  target_link_libraries(${name}_headers PRIVATE ${A_USES})
  target_compile_options(${name}_headers PRIVATE ${A_OPTIONS})
  target_precompile_headers(${name}_headers PRIVATE ${standard_headers} ${A_HEADERS})
  set_target_properties(${name}_headers PROPERTIES EXCLUDE_FROM_ALL ON)
  # The compiled headers differ in every checkout; ccache compares this file in their place.
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/CMakeFiles/${name}_headers.dir/cmake_pch.hxx.gch.sum
    CONTENT "${standard_headers} ${A_HEADERS} ${CMAKE_CXX_COMPILER_VERSION} ${GTest_VERSION} ${Qt6_VERSION}")
endfunction()

function(kelvorane_precompiled target set)
  target_precompile_headers(${target} REUSE_FROM ${set}_headers)
endfunction()

kelvorane_header_set(standard)
kelvorane_header_set(test HEADERS <filesystem> <fstream> <random> <gtest/gtest.h> USES GTest::gtest
  OPTIONS ${KELVORANE_TEST_OPTIONS})
if(KELVORANE_GUI)
  kelvorane_header_set(toolkit HEADERS <QApplication> <QDialog> <QLayout> <QPainter> <QWidget> <QKeyEvent>
    USES Qt6::Widgets Qt6::PrintSupport)
endif()
