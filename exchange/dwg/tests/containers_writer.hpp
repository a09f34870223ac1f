#pragma once
// Puts sections into the container of their version.
#include "exchange/dwg/file/sections.hpp"

#include <cstdint>
#include <cstring>
#include <map>
#include <vector>

namespace kv::dwg_test {

using namespace dwg;

// Low byte first.
template <class T, class... Values>
std::string numbers(Values... values) {
  const T all[] = {static_cast<T>(values)...};
  return {reinterpret_cast<const char*>(all), sizeof all};
}
template <class... Values>
std::string u32(Values... values) {
  return numbers<std::uint32_t>(values...);
}
template <class... Values>
std::string u64(Values... values) {
  return numbers<std::uint64_t>(values...);
}
inline std::string zeros(std::size_t count) { return std::string(count, '\0'); }
inline std::string filled(std::string bytes, std::size_t size) { return bytes + zeros(size - bytes.size()); }

inline std::vector<std::pair<std::string, std::string>> named_sections(const tsections& sections) {
  return {{"AcDb:Header", sections.header},       {"AcDb:Classes", sections.classes},
          {"AcDb:Preview", "of no use"},          {"AcDb:Handles", sections.handles},
          {"AcDb:AcDbObjects", sections.objects}, {"AcDb:AcDsPrototype_1b", sections.store}};
}

inline std::string first_bytes(const tsections& sections) {
  const std::map<tversion, std::string> marks{{r13, "AC1012"},   {r14, "AC1014"},   {r2000, "AC1015"},
                                              {r2004, "AC1018"}, {r2007, "AC1021"}, {r2010, "AC1024"},
                                              {r2013, "AC1027"}, {r2018, "AC1032"}};
  return filled(marks.at(sections.version), 0x12) + (sections.long_sizes ? '\4' : '\0') +
         numbers<std::uint16_t>(sections.code_page == 850 ? 12 : 30);
}

// The objects leave so much room before them.
inline constexpr std::size_t plain_head_size = 0x40;

inline std::string plain_container(const tsections& sections) {
  std::string file = sections.objects, head = first_bytes(sections) + u32(3);
  char number = 0;
  for (const std::string& section : {sections.header, sections.classes, sections.handles}) {
    head += number++ + u32(file.size(), section.size());
    file += section;
  }
  return file.replace(0, head.size(), head);
}

// One run, of 19 bytes or more.
inline std::string packed_2004(const std::string& bytes) {
  const std::size_t more = bytes.size() - 19;
  return zeros(1 + more / 255) + static_cast<char>(more % 255 + 1) + bytes + '\x11';
}

inline std::string map_page(std::uint32_t type, const std::string& map) {
  const std::string packed = packed_2004(map);
  return u32(type, map.size(), packed.size(), 2, 0) + packed;
}

inline std::string paged_container(const tsections& sections, std::size_t page_size = 200) {
  std::string file = zeros(0x100) + "a gap", page_map = u32(-1, 5) + zeros(16);
  std::string section_map = u32(named_sections(sections).size()) + zeros(16);
  int number = 0;
  auto add_page = [&](const std::string& page) {
    page_map += u32(++number, page.size());
    file += page;
  };
  for (const auto& [name, bytes] : named_sections(sections)) {
    std::string list;
    for (std::size_t at = 0; at < bytes.size(); at += page_size) {
      const std::string page = filled(bytes.substr(at, page_size), page_size), packed = packed_2004(page);
      if (page == zeros(page_size)) continue;
      const std::size_t mask = 0x4164536B ^ file.size();
      add_page(filled(u32(0x4163043B ^ mask, mask, packed.size() ^ mask), 32) + packed);
      list += u32(number, packed.size()) + u64(at);
    }
    section_map += u64(bytes.size()) + u32(list.size() / 16, page_size, 0, 2, 0, 0) + filled(name, 64) + list;
  }
  add_page(map_page(0x4163003B, section_map));

  std::string head = filled(filled("AcFssFcAJMB", 0x54) + u64(file.size() - 0x100) + u32(number), 0x6C);
  std::uint32_t seed = 1;
  for (char& byte : head) byte ^= static_cast<char>((seed = seed * 0x343FD + 0x269EC3) >> 16);
  file.replace(0, 0x80 + head.size(), filled(first_bytes(sections), 0x80) + head);
  return file + map_page(0x41630E3B, page_map);
}

inline std::string spread(const std::string& bytes, std::size_t payload, std::size_t repeats = 1) {
  const std::size_t blocks = ((bytes.size() + 7) / 8 * 8 * repeats + payload - 1) / payload;
  std::string page = zeros(255 * blocks);
  for (std::size_t i = 0; i < bytes.size(); ++i) page[i % payload * blocks + i / payload] = bytes[i];
  return page;
}

// Nothing is packed.
inline std::string interleaved_container(const tsections& sections, std::size_t page_size = 300) {
  std::string pages, page_map, section_map;
  int number = 0;
  auto add_page = [&](const std::string& page) {
    page_map += u64(page.size(), -++number);
    pages += page;
  };
  for (const auto& [name, bytes] : named_sections(sections)) {
    const bool is_spread = name != "AcDb:Classes";
    std::string list, units;
    for (std::size_t at = 0; at < bytes.size(); at += page_size) {
      const std::string page = bytes.substr(at, page_size);
      add_page(is_spread ? spread(page, 251) : page);
      list += u64(at, page_size, number, page.size(), page.size(), 0, 0);
    }
    for (const char letter : name + '\0') units += {letter, '\0'};
    section_map +=
        u64(bytes.size(), page_size, 0, 0, units.size(), 0, is_spread ? 4 : 1, list.size() / 56) + units + list;
  }
  add_page(spread(section_map, 239, 2));

  std::string head = filled(zeros(0x18) + u64(3), 0x38) + u64(pages.size(), 0, 0, page_map.size(), page_map.size());
  head = filled(head, 0xB0) + u64(section_map.size(), 0, number, section_map.size(), 0, 2);
  head = spread(filled(zeros(24) + u32(-0x110, 0) + head, 712), 239);
  return filled(filled(first_bytes(sections), 0x80) + head, 0x480) + pages + spread(page_map, 239, 3);
}

inline std::string in_container(const tsections& sections) {
  if (sections.version <= r2000) return plain_container(sections);
  return sections.version == r2007 ? interleaved_container(sections) : paged_container(sections);
}

}  // namespace kv::dwg_test
