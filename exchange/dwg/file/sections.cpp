#include "exchange/dwg/file/sections.hpp"

#include "exchange/dwg/file/containers.hpp"
#include "platform/base/byte_reader.hpp"
#include "platform/base/faults.hpp"

#include <algorithm>
#include <array>
#include <utility>

namespace kv::dwg {

namespace {

constexpr std::size_t mark_size = 6;

std::optional<tversion> version_of(std::string_view mark) {
  constexpr std::pair<std::string_view, tversion> versions[] = {{"AC1012", r13},   {"AC1014", r14},   {"AC1015", r2000},
                                                                {"AC1018", r2004}, {"AC1021", r2007}, {"AC1024", r2010},
                                                                {"AC1027", r2013}, {"AC1032", r2018}};
  for (const auto& [known, version] : versions)
    if (known == mark) return version;
  return {};
}

// "AC1009", "AC2.10", "AC1.2", "MC0.0".
bool marks_a_drawing(std::string_view mark) {
  return mark.size() == mark_size && (mark.starts_with("AC") || mark.starts_with("MC")) &&
         mark.find_first_not_of("0123456789.", 2) >= mark_size - 1;
}

int code_page_of(std::size_t number) {
  constexpr std::pair<std::size_t, int> pages[] = {
      {2, 819},   {3, 912},   {4, 913},   {5, 914},  {6, 915},   {7, 1089},  {8, 813},   {9, 916},
      {10, 920},  {11, 437},  {12, 850},  {13, 852}, {16, 860},  {22, 932},  {24, 950},  {25, 949},
      {27, 866},  {28, 1250}, {29, 1251}, {31, 936}, {32, 1253}, {33, 1254}, {34, 1255}, {35, 1256},
      {36, 1257}, {37, 874},  {38, 932},  {39, 936}, {40, 949},  {41, 950},  {44, 1258}};
  for (const auto& [known, page] : pages)
    if (known == number) return page;
  return 1252;
}

// The sections lie there as they are, and the objects anywhere between them.
void read_plain_container(std::string_view file, tsections& sections) {
  const std::array by_number{&sections.header, &sections.classes, &sections.handles};
  tbyte_reader records(file, 0x15);
  for (auto count = records.read<std::uint32_t>(); count > 0 && !records.failed(); --count) {
    const std::size_t number = records.read<std::uint8_t>();
    const std::size_t offset = records.read<std::uint32_t>(), size = records.read<std::uint32_t>();
    if (number >= by_number.size() || !by_number[number]->empty()) continue;
    *by_number[number] = file.substr(std::min(offset, file.size()), size);
    if (by_number[number]->size() < size) sections.error = fault::damaged_file;
  }
  if (records.failed()) sections.error = fault::damaged_file;
  sections.objects = file;
}

}  // namespace

tsections read_sections(std::string_view file) {
  const std::string_view mark = file.substr(0, mark_size);
  const auto version = version_of(mark);
  if (!version) return {.error = marks_a_drawing(mark) ? fault::unreadable_version : fault::damaged_file};

  tbyte_reader head(file);
  const bool has_password = *version >= r2004 && (head.read_at<std::uint32_t>(0x18) & 1) != 0;
  if (has_password) return {.error = fault::unreadable_version};
  tsections sections{.version = *version,
                     .code_page = code_page_of(head.read_at<std::uint16_t>(0x13)),
                     .long_sizes = *version >= r2018 || (*version >= r2010 && head.read_at<std::uint8_t>(0x12) > 3)};
  if (*version <= r2000) read_plain_container(file, sections);
  else if (*version == r2007) read_interleaved_container(file, sections);
  else read_paged_container(file, sections);
  if (sections.error == fault::unreadable_version) return {.error = fault::unreadable_version};
  return sections;
}

}  // namespace kv::dwg
