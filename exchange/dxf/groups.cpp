#include "exchange/dxf/groups.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "platform/base/codepage.hpp"
#include "platform/base/faults.hpp"
#include "platform/base/other_code_pages.hpp"
#include "platform/base/words.hpp"

#include <algorithm>

namespace kv {

namespace {

constexpr std::size_t longest_line = 65'536;

// "ANSI_1250", "DOS850".
int code_page_of(std::string_view name) {
  name = trimmed(name);
  return number_of<int>(name.substr(name.find_last_not_of("0123456789") + 1)).value_or(1252);
}

}  // namespace

std::string tdxf_header::shown(std::string_view name) const {
  return utf8 ? from_utf8(name) : from_code_page(code_page, name);
}

tdxf_groups::tdxf_groups(const tpath& path) : lines_(path, longest_line), error_(lines_.error()) {}

void tdxf_groups::fail(int error) {
  if (error_ == 0) error_ = error;
}

// Half a number is what a file that breaks off may well end with.
void tdxf_groups::not_a_number() { fail(lines_.at_end() ? fault::damaged_file : fault::text_for_number); }

// Line by line, since what stands before the entities need not be sound.
tdxf_header tdxf_groups::read_header() {
  tdxf_header header;
  while (read_value()) {
    const std::string line = upper_str(text());
    if (line == "BLOCKS" || line == "ENTITIES") break;
    if (line == "$EXTMIN") header.extents_min = read_header_point();
    if (line == "$EXTMAX") header.extents_max = read_header_point();
    if (line == "$ACADVER" && read_value() && read_value()) header.utf8 = upper_str(trimmed(text())) >= "AC1021";
    if (line == "$DWGCODEPAGE" && read_value() && read_value()) header.code_page = code_page_of(text());
  }
  return header;
}

tpoint tdxf_groups::read_header_point() {
  tpoint point;
  while (read_code() && (code_ == 10 || code_ == 20 || code_ == 30) && read_value()) {
    if (code_ == 10) point.x = real();
    if (code_ == 20) point.y = real();
  }
  return point;
}

bool tdxf_groups::read_value() {
  if (error_ != 0) return false;
  if (lines_.next()) return true;
  fail(lines_.error());
  fail(fault::damaged_file);
  return false;
}

bool tdxf_groups::read_code() {
  const bool may_end = entity_ == "ENDSEC";
  do {
    if (may_end && lines_.at_end()) {
      fail(lines_.error());
      return false;
    }
    if (!read_value()) return false;
  } while (may_end && trimmed(text()).empty());

  const std::string_view line = trimmed(text());
  const auto code = text_to_int(line.substr(0, line.find(' ')));
  if (code) code_ = *code;
  else not_a_number();
  return error_ == 0;
}

bool tdxf_groups::next() {
  if (entity_waits_ || !read_code()) return false;
  entity_waits_ = code_ == 0;
  return !entity_waits_ && read_value();
}

bool tdxf_groups::next_entity() {
  while (next()) continue;
  if (!entity_waits_ || !read_value()) return false;
  entity_waits_ = false;
  entity_ = upper_str(text());
  return trimmed(entity_) != "EOF";
}

std::optional<double> tdxf_groups::real_if_any() const {
  if (const auto number = read_real(text())) return number;
  std::string with_points(trimmed(text()));
  std::ranges::replace(with_points, ',', '.');
  return read_real(with_points);
}

double tdxf_groups::real() {
  const auto number = real_if_any();
  if (!number) not_a_number();
  return number.value_or(0);
}

int tdxf_groups::integer() {
  const auto number = text_to_int(trimmed(text()));
  if (!number) not_a_number();
  return number.value_or(0);
}

}  // namespace kv
