#pragma once
// The parameters that a path keeps in its drawing object when it was made from other paths.
#include "common/records/field_lists.hpp"

#include <array>
#include <cstdint>

namespace kv {

struct tpath_parameters {
  using tids = std::array<std::int32_t, 90>;
  static constexpr std::size_t ids_at = 4;

  bool around_island = false;
  std::uint8_t passed_on = 0;  // the same in all paths that come from one
  std::uint8_t source_count = 0;
  tids source_ids{};

  static tpath_parameters from(const tbyte_record<400>& block) {
    tpath_parameters parameters;
    fields(parameters, field_reader(block));
    return parameters;
  }
  // Changes only what is named here.
  void put(tbyte_record<400>& block) const { fields(*this, field_writer(block)); }

 private:
  static constexpr void fields(auto& p, auto field) {
    field(1, p.around_island);
    field(2, p.passed_on);
    field(3, p.source_count);
    field(ids_at, p.source_ids);
  }
};

}  // namespace kv
