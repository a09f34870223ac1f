// V7: a row of elements in 16-bit words, of which the higher comes first in every longer number.
#include "dgn/formats/figures.hpp"
#include "dgn/formats/placed_cells.hpp"
#include "dgn/formats/splines.hpp"
#include "dgn/formats/versions.hpp"
#include "platform/base/byte_reader.hpp"
#include "platform/base/faults.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>
#include <utility>

namespace kv::dgn {

namespace {

constexpr std::size_t file_head_size = 1536;
constexpr int units_at = 1112, dimension_at = 1214, global_origin_at = 1240;
constexpr int box_at = 4, data_at = 36, spline_flags_at = 40, cell_matrix_at = 76, cell_name_at = 164;
constexpr std::uint8_t level_bits = 0x3F, type_bits = 0x7F, component_bit = 0x80, deleted_bit = 0x80;
constexpr std::uint32_t top_bit = 0x80000000;
constexpr double angle_unit = std::numbers::pi / 180 / 360'000;

class tv7_numbers : public tbyte_reader {
 public:
  static constexpr std::size_t coordinate_size = 4;
  using tbyte_reader::tbyte_reader;

  std::size_t count() { return read<std::uint16_t>(); }
  std::uint32_t bits() { return std::rotl(read<std::uint32_t>(), 16); }
  double whole() { return static_cast<std::int32_t>(bits()); }
  double coordinate() { return whole(); }
  double fraction() { return whole() / INT32_MAX; }
  double angle() { return whole() * angle_unit; }
  double sweep() {
    const std::uint32_t stored = bits();
    return (stored & top_bit ? -angle_unit : angle_unit) * (stored & ~top_bit);
  }

  // A sign, 8 bits of exponent, and 55 bits behind a 1 that is not stored.
  double real() {
    constexpr std::uint64_t one = std::uint64_t{1} << 55;
    const std::uint64_t high = bits(), stored = high << 32 | bits();
    const int exponent = static_cast<int>(stored >> 55 & 0xFF);
    const double size = exponent == 0 ? 0 : std::ldexp(static_cast<double>(one | stored % one), exponent - 129 - 55);
    return high & top_bit ? -size : size;
  }

  tbox box() {
    tbox box;
    seek(box_at);
    for (tvector* corner : {&box.low, &box.high})
      for (double& value : *corner) value = static_cast<std::int32_t>(bits() ^ top_bit);
    return box;
  }

  tshared_cell shared_cell(bool three_d) {
    tshared_cell shared;
    seek(cell_matrix_at);
    for (tvector& row : shared.matrix) row = {real(), real(), real()};
    shared.origin = {whole(), whole(), three_d ? whole() : 0};
    seek(cell_name_at);
    const std::string_view name = take(std::min<std::size_t>(16, left()));
    shared.name = name.substr(0, name.find('\0'));
    return shared;
  }
};

bool is_graphic(int type) {
  constexpr int others[] = {0, 1, 5, 8, 9, 10, spline_knots, spline_weights}, first_without_geometry = 38;
  return type < first_without_geometry && std::ranges::count(others, type) == 0;
}

void read_spline_header(tv7_numbers& in, tstored_element& element) {
  // The order has a bit less than in V8, so the flags above it stand one place lower.
  const std::uint32_t flags = in.read_at<std::uint8_t>(spline_flags_at);
  element.data = tspline{.flags = (flags & 0x0F) | (flags & 0xF0) << 1};
  element.knot_count = in.read_at<std::uint16_t>(spline_flags_at + 4);
}

void read_data(tv7_numbers& in, tstored_element& element) {
  in.seek(data_at);
  read_figure(in, element);
  if (element.type == spline) read_spline_header(in, element);
  if (element.type == cell_definition || element.type == placed_cell) element.data = in.shared_cell(element.three_d);
}

// From a header's start to the end of its last component; 0 for any other element.
std::uint64_t bytes_with_components(tv7_numbers in, int type) {
  constexpr int headers[] = {cell, text_block, chain, closed_chain, surface, solid, cell_definition};
  in.seek(data_at);
  if (type == spline || type == spline_surface) return data_at + 2 + std::uint64_t{2} * in.bits();
  return std::ranges::count(headers, type) > 0 ? data_at + 2 + 2 * in.read<std::uint16_t>() : 0;
}

class tv7_reader {
 public:
  tv7_reader(std::string_view bytes, bool three_d) : file_(bytes), three_d_(three_d) {}

  trow read() {
    constexpr std::size_t size_of_a_line = 52;
    row_.expect(file_.left() / size_of_a_line);
    while (file_.left() > 0 && row_.elements.size() < most_elements) {
      const std::size_t start = file_.position();
      const auto level = file_.read<std::uint8_t>(), type = file_.read<std::uint8_t>();
      if (level == 0xFF && type == 0xFF) return finished();
      const std::size_t size = 4 + 2 * file_.read<std::uint16_t>();
      const std::string_view bytes = file_.seek(start).take(size);
      if (file_.failed()) break;
      close_headers(start, level & component_bit);
      add(start, bytes, level, type);
    }
    if (file_.left() > 0) row_.fail(fault::no_memory);
    if (file_.failed() || (!open_.empty() && open_.front().end > file_.position())) row_.fail(fault::damaged_file);
    return finished();
  }

 private:
  struct topen_header {
    std::size_t place = 0;
    std::uint64_t end = 0;
  };

  void add(std::size_t start, std::string_view bytes, std::uint8_t level, std::uint8_t type) {
    tstored_element& element = row_.elements.emplace_back();
    element.type = type & type_bits;
    element.level = level & level_bits;
    element.graphic = is_graphic(element.type);
    element.three_d = element.graphic && three_d_;
    element.left_out = type & deleted_bit;
    tv7_numbers in(bytes);
    if (const std::uint64_t size = bytes_with_components(in, element.type); size > bytes.size())
      open_.push_back(
          {row_.elements.size() - 1, std::min(start + size, open_.empty() ? UINT64_MAX : open_.back().end)});
    if (element.type == spline_knots || element.type == spline_weights)
      for (in.seek(data_at); in.left() >= 4;) element.numbers.push_back(in.fraction());
    if (element.left_out || !element.graphic) return;
    element.box = in.box();
    read_data(in, element);
    if (!in.failed()) return;
    element.left_out = true;
    // Where a shared cell has its data is not certain.
    row_.fail(std::holds_alternative<tshared_cell>(element.data) ? fault::unreadable_version : fault::damaged_file);
  }

  // Programs count the size of splines in two ways, so these end before an element that is no component, too.
  void close_headers(std::uint64_t position, bool component) {
    for (; !open_.empty(); open_.pop_back()) {
      tstored_element& header = row_.elements[open_.back().place];
      const bool is_spline = header.type == spline || header.type == spline_surface;
      if (position < open_.back().end && (component || !is_spline)) return;
      header.components = row_.elements.size() - open_.back().place - 1;
    }
  }

  trow finished() {
    close_headers(UINT64_MAX, false);
    assemble_splines(row_);
    check_placed_cells(row_);
    return std::move(row_);
  }

  tbyte_reader file_;
  bool three_d_;
  trow row_;
  std::vector<topen_header> open_;
};

}  // namespace

bool is_v7(std::string_view bytes) {
  return bytes.starts_with("\x08\x09\xFE\x02") || bytes.starts_with("\xC8\x09\xFE\x02");
}

tdesign read_v7(std::string_view bytes) {
  tv7_numbers head(bytes, units_at);
  const double subunits = head.whole(), scale = subunits * head.whole();
  const bool three_d = head.read_at<std::uint8_t>(dimension_at) & 0x40;
  head.seek(global_origin_at);
  const tvector origin{head.real(), head.real(), head.real()};
  if (bytes.size() < file_head_size || scale <= 0) return {.error = fault::damaged_file};
  tdesign design{.version = 7, .scales = {scale}};
  hand_over(tv7_reader(bytes, three_d).read(), origin, design);
  return design;
}

}  // namespace kv::dgn
