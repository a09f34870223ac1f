#pragma once
// What the sections "header" and "classes" tell about the whole drawing.
#include "drawing/curves/spline.hpp"
#include "exchange/dwg/file/sections.hpp"

#include <optional>
#include <string>
#include <vector>

namespace kv::dwg {

// Of model space.
struct theader {
  tpoint3 extents_min{1e20, 1e20, 1e20}, extents_max{-1e20, -1e20, -1e20};  // as the writing program saw them last
  tpoint3 x_direction{1, 0, 0}, y_direction{0, 1, 0};                       // of the user's coordinate system
};

// None when it is damaged.
std::optional<theader> read_header(const tsections& sections);

// What the types of objects from this one on mean differs from file to file.
inline constexpr int first_class_type = 500;

struct tclass {
  int type = 0;
  std::string name, entity_name;
};

struct tclasses {
  std::vector<tclass> list;
  bool damaged = false;  // behind those of the list
};

tclasses read_classes(const tsections& sections);

}  // namespace kv::dwg
