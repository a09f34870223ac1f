#pragma once
// The containers that cut sections into packed pages, and what both do with these.
#include "exchange/dwg/file/allowance.hpp"
#include "exchange/dwg/file/sections.hpp"

#include <cstdint>
#include <optional>
#include <unordered_map>

namespace kv::dwg {

void read_paged_container(std::string_view file, tsections& sections);        // 2004, and from 2010 on
void read_interleaved_container(std::string_view file, tsections& sections);  // 2007

// Where the pages lie, and how they become sections.
class tpages {
 public:
  tpages(std::string_view file, std::uint64_t first_page, tsections& sections);

  // Each lies behind the one before.
  void add(std::uint64_t number, std::uint64_t size);
  // The bytes of a page, as far as the file holds them. A page is given once, then it is empty like an unknown one.
  std::string_view take(std::uint64_t number);
  // So many bytes may still be unpacked.
  std::uint64_t allowance() const { return allowance_.left(); }

  // False for a section that is of no use, or can't be read. Else its pages follow in their order, and its end.
  bool begin_section(std::string_view name, std::uint64_t size, bool encrypted);
  void put(std::uint64_t offset, const std::optional<std::string>& page);
  void end_section();
  void note_damage();

 private:
  bool fill_with_zeros(std::uint64_t size);

  std::string_view unlisted_;
  std::unordered_map<std::uint64_t, std::string_view> pages_;
  tallowance allowance_;
  tsections& sections_;
  std::string* section_ = nullptr;
  std::uint64_t section_size_ = 0;
};

}  // namespace kv::dwg
