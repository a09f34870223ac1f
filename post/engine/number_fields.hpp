#pragma once
// Numbers that the operator types into a machine's dialog, and that are kept in its settings.
#include "post/engine/machine.hpp"

#include <string>
#include <utility>

namespace kv {

struct tnumber_field {
  int id;
  const char* setting;
  double usual = 0;
  int decimals = 3;    // that are shown
  bool whole = false;  // is rounded, and kept as a whole number
  double lowest = -1e8, highest = 1e8;
  int no_number = fault::value_out_of_range;  // the message for a text that is none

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
