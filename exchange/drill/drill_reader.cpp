#include "exchange/drill/drill_reader.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "exchange/import/imported_elements.hpp"
#include "exchange/import/line_reader.hpp"
#include "platform/base/words.hpp"

#include <array>

namespace kv {

namespace {

class tdrill_file {
 public:
  std::optional<telement> hole_of(std::string_view line);

 private:
  void declare_tool(std::string_view line);
  std::optional<telement> hole_at(std::string_view line) const;

  std::array<double, 100> diameters_{};  // tool 0 is none
  std::size_t tool_ = 0;
  bool in_header_ = true;
};

// The two digits behind the T.
std::size_t tool_of(std::string_view line) {
  return line.size() < 3 ? 0 : number_of<std::size_t>(line.substr(1, 2)).value_or(0);
}

// "T01C0.8"
void tdrill_file::declare_tool(std::string_view line) {
  const std::size_t tool = tool_of(line);
  if (tool == 0 || !line.substr(3).starts_with('C')) return;
  line.remove_prefix(4);
  if (const auto diameter = read_real(line.substr(0, line.find_first_not_of(".0123456789"))))
    diameters_[tool] = *diameter;
}

// "X10.0Y5.0"
std::optional<telement> tdrill_file::hole_at(std::string_view line) const {
  const std::size_t letter_y = line.find('Y');
  if (letter_y == line.npos) return {};
  const auto x = read_real(line.substr(1, letter_y - 1)), y = read_real(line.substr(letter_y + 1));
  if (!x || !y) return {};
  const double diameter = diameters_[tool_];
  return diameter != 0 ? whole_circle_element({*x, *y}, diameter / 2) : point_element({*x, *y});
}

std::optional<telement> tdrill_file::hole_of(std::string_view line) {
  const char first = line.empty() ? ' ' : lower_char(line[0]);
  if (first == '%') in_header_ = false;
  if (first == 't' && in_header_) declare_tool(line);
  if (first == 't' && !in_header_) tool_ = tool_of(line);
  return first == 'x' && !in_header_ ? hole_at(line) : std::nullopt;
}

}  // namespace

tline_result import_drill(tdocument& document, const tpath& path) {
  tline_reader lines(path);
  if (lines.error() != 0) return {lines.error()};
  tdrill_file file;
  timported_elements holes;
  while (holes.error() == 0 && lines.next())
    if (const auto hole = file.hole_of(lines.line())) holes.add(*hole);
  return {first_error(lines.error(), holes.enter(document)), lines.count()};
}

}  // namespace kv
