#pragma once
// The shape of a region or solid is a list of records that point to each other, written as text or in binary. Here both
// look alike.
#include "drawing/curves/spline.hpp"

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kv::dwg {

struct titem {
  enum tkind { word, number, pointer, open, close };

  tkind kind = word;
  double value = 0;       // of a pointer: the number of its record
  std::string_view text;  // of a word; binary senses are "forward" and "reversed"
};

// The items of a record, one after the other. What is not there reads as 0, and fails.
class titems {
 public:
  explicit titems(std::span<const titem> items = {}) : items_(items) {}

  bool failed() const { return failed_; }
  std::size_t left() const { return items_.size(); }
  titem next();
  double next_of(titem::tkind kind);
  double number() { return next_of(titem::number); }
  tpoint3 point() { return {number(), number(), number()}; }
  bool reversed();

 private:
  std::span<const titem> items_;
  bool failed_ = false;
};

struct tsolid_record {
  std::string name;
  std::vector<titem> items;  // behind those that all records begin with

  // Of that kind, or of a special one, such as "tedge-edge".
  bool is(std::string_view kind) const;
};

struct tsolid_records {
  int version = 0;
  std::vector<tsolid_record> list;
};

// Words stay in the caller's bytes. None when they are damaged.
std::optional<tsolid_records> read_solid_records(std::string_view bytes);

// The items of a text, such as a binary record may hold in place of its numbers.
std::vector<titem> items_of_text(std::string_view text);

}  // namespace kv::dwg
