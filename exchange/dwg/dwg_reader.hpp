#pragma once
// What a DWG file holds, as plain data. Needs no document.
#include "exchange/dwg/file/header.hpp"
#include "exchange/dwg/objects/entities.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace kv::dwg {

struct tlayer {
  thandle handle = 0;
  std::string name;  // empty for a damaged one
};

struct tblock {
  enum class tkind { model_space, paper_space, other };  // paper space is the layout that was last in use

  thandle handle = 0;
  tkind kind = tkind::other;
  tpoint3 base;
  std::vector<tentity> entities;
};

struct tdrawing {
  theader header;
  std::vector<tlayer> layers;  // in the table's order, frozen and switched-off ones too
  std::vector<tblock> blocks;  // the two spaces first; none when the file holds no drawing that can be read
  // 480 for a version before 13 or after 2018, and for a password. 100 for what is no drawing, or a damaged one, of
  // which the sound objects are there.
  int error = 0;
};

// Throws when the memory does not suffice.
tdrawing read_drawing(std::string_view file);

}  // namespace kv::dwg
