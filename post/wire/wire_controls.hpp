#pragma once
// What the dialogs of wire-EDM machines have in common.
#include "post/engine/machine.hpp"

#include <cstddef>
#include <string>
#include <string_view>

namespace kv {

// What the operator types: a comment and the height of the support that the work lies on.
inline constexpr std::string_view wire_fields =
    "edit 102 @comment width 40\nedit 104 @support width 12 unit 200 \"(mm)\"\n";

// Without the comment, and with a program number.
inline constexpr std::string_view support_field_only = wire_fields.substr(wire_fields.find("edit 104"));
inline constexpr std::string_view numbered_wire_fields =
    "edit 103 @program_number width 12\nedit 102 @comment width 40\nedit 104 @support width 12 unit 200 \"(mm)\"\n";

// Their options, as lines of a dialog description.
tpost_controls wire_controls(std::string_view options);

// The height that was typed. Refuses what is no number from 0 to 1000.
double read_support(const tdialog& dialog);

// The row of a table whose radio `button` is on, or else the first.
template <class Model, std::size_t count>
const Model& chosen_model(const Model (&models)[count], const tdialog& dialog) {
  for (const Model& model : models)
    if (dialog.checked(model.button)) return model;
  return models[0];
}

// A whole number that the buttons with the next two ids, "+" and "-", change. It is kept in the settings.
struct tstepped_field {
  int field, lowest, highest, step, usual;
  const char* setting;
  int digits = 0;  // "0" in front up to so many

  int value(const tdialog& dialog) const;
  void load(tdialog& dialog, const tregistry_key& key) const;
  void save(const tdialog& dialog, tregistry_key& key) const;
  void clicked(tdialog& dialog, int id) const;
  void show(tdialog& dialog, int number) const;
};

}  // namespace kv
