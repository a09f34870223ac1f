#pragma once
// A DXF file as what it is: pairs of lines, a group code and its value. Code 0 begins an entity and names it.
#include "common/records/plane_figures.hpp"
#include "exchange/import/line_reader.hpp"

#include <optional>
#include <string>
#include <string_view>

namespace kv {

struct tdxf_header {
  tpoint extents_min, extents_max;
  bool utf8 = false;
  int code_page = 1252;

  // A name of the file as the operator sees it.
  std::string shown(std::string_view name) const;
};

class tdxf_groups {
 public:
  explicit tdxf_groups(const tpath& path);

  // Reads up to the name of the first section that holds entities.
  tdxf_header read_header();
  // Moves on to the next entity, over what is left of this one; false at the end and after an error.
  bool next_entity();
  const std::string& entity() const { return entity_; }  // in capitals
  // Moves to the next group of the entity; false behind its last one and after an error.
  bool next();

  int code() const { return code_; }
  std::string_view text() const { return lines_.line(); }
  std::optional<double> real_if_any() const;  // a comma counts as a point
  // What is no number is an error, and 0.
  double real();
  int integer();

  int lines() const { return lines_.count(); }
  // The first: the file's, 106 for a text in place of a number, 100 where the file breaks off.
  int error() const { return error_; }
  void fail(int error);

 private:
  bool read_code();
  bool read_value();
  void not_a_number();
  tpoint read_header_point();

  tline_reader lines_;
  std::string entity_;
  int code_ = -1, error_ = 0;
  bool entity_waits_ = false;  // its code has been read
};

}  // namespace kv
