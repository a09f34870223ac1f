#pragma once
// The sections of a file, taken out of whichever container its version has.
#include "exchange/dwg/file/version.hpp"

#include <string>
#include <string_view>

namespace kv::dwg {

struct tsections {
  tversion version = r13;
  int code_page = 1252;     // of texts before 2007
  bool long_sizes = false;  // header and classes tell their size in 8 bytes
  std::string header, classes, handles, objects;
  std::string store;  // the shapes of regions and solids, from 2013 on
  // 100: pages are damaged, and zeros stand for them. 480: another version, or a password; all sections are empty.
  int error = 0;
};

tsections read_sections(std::string_view file);

}  // namespace kv::dwg
