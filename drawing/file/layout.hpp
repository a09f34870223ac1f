#pragma once
// What stands where in a drawing file, for its reader and its writer.
#include "common/records/short_text.hpp"
#include "drawing/document/document.hpp"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

namespace kv {

// Versions differ in the width of integers and, by sub-versions, in what some bytes mean.
struct tdrawing_version {
  int number = 45;  // 30, 40 or 45
  std::uint8_t file_variant = 1;
  std::uint8_t sub_version = 9;

  // Integers have 4 bytes, else they are unsigned with 2.
  bool is_wide() const { return number == 45; }
};

inline constexpr std::size_t banner_size = 70;
std::optional<tdrawing_version> version_of_banner(std::string_view banner);
std::string_view drawing_banner(std::uint8_t file_variant);

inline constexpr std::int64_t version_place = 19;  // in the banner, "4.5"
inline constexpr std::int64_t description_place = banner_size;
constexpr std::int64_t preview_place(bool wide) { return wide ? 547 : 539; }

// The parts of a file name their fields in the order in which they stand there. `file` has the calls
//   record(field)   the bytes as they are        integer(number)   of the version's width
//   text(field)     with its length in front     gap(count)        bytes without a meaning
//   parameters(field)

struct tdrawing_header {
  tshort_text<255> description;
  tview_settings::trecord view;
  tcounters counters;
  tidentities shown_identities;
  tdisplay_classes shown_classes;
  std::array<std::uint8_t, 32> hidden_levels{};  // a bit a level
  std::uint8_t sub_version = 9;
  std::uint32_t preview = 0;  // its place in the file; 0 until the file is complete
  std::int32_t object_count = 0;

  static void fields(auto& header, auto& file) {
    auto& counters = header.counters;
    file.text(header.description);
    file.record(header.view);
    file.integer(counters.id);
    file.integer(counters.path);
    file.integer(counters.machining[0]);
    file.integer(counters.operation);
    file.record(header.shown_identities);
    file.record(header.shown_classes);
    file.record(header.hidden_levels);
    file.record(header.sub_version);
    file.record(header.preview);
    file.integer(counters.cycle);
    for (std::size_t kind = 1; kind < counters.machining.size(); ++kind) file.integer(counters.machining[kind]);
    file.gap(33);
    file.integer(header.object_count);
  }
};

// An object without its elements, whose count follows.
struct tobject_header {
  tobject_type type = obj_none;
  std::int32_t id = 0, source = 0, derived = 0;
  double height = 0;
  // Only of objects without a source.
  tshort_text<tdrawing_object::longest_name> name;
  tparameters parameters;
  std::uint8_t level = 0;

  static void fields(auto& object, auto& file) {
    file.record(object.type);
    file.integer(object.id);
    file.integer(object.source);
    file.integer(object.derived);
    file.record(object.height);
    if (object.source != 0) return;
    file.text(object.name);
    file.parameters(object.parameters);
    file.record(object.level);
    file.gap(99);
  }
};

}  // namespace kv
