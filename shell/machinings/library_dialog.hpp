#pragma once
// What the dialogs of the tool libraries share: a list of tools and one of materials, each with Add, Remove and Rename.
#include "common/dialogs/data_dialog.hpp"

#include <string>

namespace kv {

class tlibrary_dialog : public tdata_dialog {
 public:
  using tdata_dialog::tdata_dialog;
  void setup(tdialog&) override;
  bool notice(tdialog&, int id, tnotice) override;

 protected:
  static constexpr int tool_combo = 113, material_combo = 118;
  static constexpr double same_size = 0.001;
  // So far before its combo each button stands.
  enum tchange { to_rename = 1, to_remove, to_add };

  // The name that a typed text stands for.
  virtual std::string as_name(const std::string& typed) const = 0;
  // Adds the name to the library, gives it to the current entry, or removes that. Whether it was done.
  virtual bool change(int combo, tchange, const std::string& name) = 0;
  // What was typed for the current tool and material. Whether the dialog may move on.
  virtual bool store() = 0;
  virtual void list(int combo) = 0;
  // The current tool, with its data for the current material.
  virtual void show() = 0;
  // Whether the current tool, which has a number already, has got another size since it was stored.
  virtual bool is_resized() = 0;
  virtual void enable_fields(bool of_tool, bool of_cutting_data) = 0;

  void select_current();
  void update_enabling();

  std::string tool_, material_;  // the current ones; empty = none

 private:
  std::string& current(int combo) { return combo == tool_combo ? tool_ : material_; }
  bool shows_current(int combo);
  int typed_entry(int combo);  // another than the current one, or -1
  bool names_entry(int combo);
  void turn_to_typed_entry(int combo);
  void turn_to_entry(int combo);
  void press(int combo, tchange);
  bool keeps_changes();
};

}  // namespace kv
