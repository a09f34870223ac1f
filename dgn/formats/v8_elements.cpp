#include "dgn/formats/v8_elements.hpp"

#include "dgn/formats/compound_file.hpp"
#include "dgn/formats/figures.hpp"
#include "platform/base/byte_reader.hpp"
#include "platform/base/faults.hpp"

namespace kv::dgn {

namespace {

constexpr int level_entry = 95, table = 96;
constexpr int attached_start_at = 8, level_at = 12, properties_at = 40, box_at = 56;
constexpr int data_at = 104, plain_data_at = 32;  // of graphic elements, and of the others
constexpr std::uint16_t graphic_bit = 0x1000, header_bit = 0x2000, deleted_bit = 0x8000;
constexpr std::uint16_t three_d_bit = 0x0800, invisible_bit = 0x0080;

std::uint64_t attached_start(std::string_view element) {
  return std::uint64_t{2} * tbyte_reader(element).read_at<std::uint32_t>(attached_start_at);
}

std::string decoded(std::string_view text) {
  constexpr std::string_view wide = "\xFF\xFD", narrow("\xFF\xFE\x01\x00", 4);
  if (text.starts_with(wide)) return from_utf16(text.substr(wide.size()));
  if (text.starts_with(narrow)) text.remove_prefix(narrow.size());
  return std::string(text.substr(0, text.find('\0')));
}

std::size_t words_of_attached_block(std::uint16_t head) {
  const std::size_t count = head & 255, shift = head >> 8 & 15;
  if (!(head & 0x1000)) return 4;
  return shift == 0 ? count + 1 : count << shift;
}

// It is the attached text 1.
std::string name_of(std::string_view element) {
  constexpr std::uint16_t text_kind = 0x56D2;
  for (tbyte_reader in(element, attached_start(element)); in.left() > 0;) {
    const std::size_t start = in.position(), words = words_of_attached_block(in.read<std::uint16_t>());
    if (words == 0) break;
    tbyte_reader block(in.seek(start).take(2 * words), 2);
    if (block.read<std::uint16_t>() == text_kind && block.read<std::uint32_t>() == 1)
      return decoded(block.take(block.read<std::uint32_t>()));
  }
  return {};
}

class tv8_numbers : public tbyte_reader {
 public:
  static constexpr std::size_t coordinate_size = 8;
  using tbyte_reader::tbyte_reader;

  std::size_t count() { return static_cast<std::uint32_t>(read<std::uint64_t>()); }  // the upper half is unused
  double real() { return read<double>(); }
  double coordinate() { return real(); }
  double fraction() { return real(); }
  double angle() { return real(); }
  double sweep() { return real(); }

  tbox box() {
    tbox box;
    seek(box_at);
    for (double& low : box.low) low = static_cast<double>(read<std::int64_t>());
    for (int axis = 0; axis < 3; ++axis) box.high[axis] = box.low[axis] + static_cast<double>(read<std::int64_t>());
    return box;
  }
};

// Its matrix has three rows in 2D too, unless the element is too short for them.
tshared_cell shared_cell(tv8_numbers& in, std::string_view element) {
  constexpr int matrix_at = 160, flat_matrix_at = 144, flat_size = 192;
  const bool flat = attached_start(element) == flat_size;
  const int axes = flat ? 2 : 3;
  tshared_cell shared{.name = name_of(element)};
  in.seek(flat ? flat_matrix_at : matrix_at);
  for (int row = 0; row < axes; ++row)
    for (int column = 0; column < axes; ++column) shared.matrix[row][column] = in.real();
  for (int axis = 0; axis < axes; ++axis) shared.origin[axis] = in.real();
  return shared;
}

// False when the element ends too soon.
bool read_graphic(std::string_view bytes, tstored_element& element) {
  tv8_numbers in(bytes);
  element.box = in.box();
  in.seek(data_at);
  read_figure(in, element);
  if (element.type == cell_definition || element.type == placed_cell) element.data = shared_cell(in, bytes);
  if (element.type == spline) {
    element.data = tspline{.flags = in.read_at<std::uint32_t>(data_at + 4)};
    element.knot_count = in.read_at<std::uint32_t>(data_at + 12);
  }
  return !in.failed();
}

}  // namespace

void add_v8_element(std::string_view bytes, trow& row) {
  tstored_element& element = row.elements.emplace_back();
  tbyte_reader in(bytes);
  element.type = in.read<std::uint16_t>();
  const auto kind = in.read<std::uint16_t>();
  element.level = in.read_at<std::uint32_t>(level_at);
  element.graphic = kind & graphic_bit;
  const auto properties = element.graphic ? in.read_at<std::uint16_t>(properties_at) : 0;
  element.three_d = properties & three_d_bit;
  element.left_out = kind & deleted_bit || properties & invisible_bit;
  if (kind & header_bit) element.components = in.read_at<std::uint32_t>(element.graphic ? data_at : plain_data_at);
  if (element.type == spline_knots || element.type == spline_weights)
    for (in.seek(plain_data_at); in.left() >= sizeof(double);) element.numbers.push_back(in.read<double>());
  if (!in.failed() && (element.left_out || !element.graphic || read_graphic(bytes, element))) return;
  element.left_out = true;
  row.fail(fault::damaged_file);
}

bool is_own_level_table(std::string_view bytes) {
  constexpr int owner_at = 40;
  tbyte_reader in(bytes);
  return in.read<std::uint16_t>() == table && in.read_at<std::uint32_t>(level_at) == 1 &&
         in.read_at<std::uint64_t>(owner_at) == 0;
}

std::optional<tlevel> level_of(std::string_view bytes) {
  tbyte_reader in(bytes);
  if (in.read<std::uint16_t>() != level_entry) return {};
  const auto number = in.read_at<std::uint32_t>(plain_data_at);
  if (in.failed()) return {};
  return tlevel{number, name_of(bytes)};
}

}  // namespace kv::dgn
