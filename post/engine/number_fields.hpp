#pragma once
// Numbers that the operator types into a machine's dialog, and that are kept in its settings.
#include "common/text/numbers.hpp"
#include "post/engine/machine.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace kv {

// For a field that takes no fraction.
inline std::optional<double> read_whole(std::string_view text) { return text_to_int(text); }

struct tnumber_field {
  int id;
  const char* setting;
  double usual = 0;
  int decimals = 3;    // that are shown
  bool whole = false;  // is rounded, and kept as a whole number
  double lowest = -1e8, highest = 1e8;
  int no_number = fault::value_out_of_range;                    // the message for a text that is none
  std::optional<double> (*read)(std::string_view) = read_real;  // or read_whole, or text_to_real for expressions

  // Refuses what is no number or out of range, and names the field.
  double value(const tdialog& dialog) const;
  void load(tdialog& dialog, const tregistry_key& key) const;
  void save(const tdialog& dialog, tregistry_key& key) const;
};

// Controls that keep these fields. The description has their edits, and whatever else stands with them.
template <const tnumber_field&... fields>
tpost_controls number_controls(std::string description) {
  return {.description = std::move(description),
          .load = [](tdialog& dialog, const tregistry_key& key) { (fields.load(dialog, key), ...); },
          .save = [](const tdialog& dialog, tregistry_key& key) { (fields.save(dialog, key), ...); }};
}

}  // namespace kv
