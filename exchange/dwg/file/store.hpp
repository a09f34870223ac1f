#pragma once
// The section in which, from 2013 on, regions and solids keep their shapes.
#include "exchange/dwg/file/allowance.hpp"
#include "exchange/dwg/file/bits.hpp"
#include "platform/base/byte_reader.hpp"

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace kv::dwg {

class tstore {
 public:
  // The bytes stay the caller's.
  explicit tstore(std::string_view section);
  // Empty when the entity has none, or they are damaged.
  std::string take(thandle entity);

 private:
  std::string_view segment(std::uint64_t number) const;
  std::string take_pages(tbyte_reader list);

  tallowance allowance_;
  std::vector<std::string_view> segments_;
  std::unordered_map<thandle, std::string_view> data_;  // from their size to the end of the section
};

}  // namespace kv::dwg
