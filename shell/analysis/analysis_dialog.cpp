#include "shell/analysis/analysis_dialog.hpp"

#include "common/dialogs/message_box.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "common/faults.hpp"
#include "common/settings/registry.hpp"
#include "platform/base/words.hpp"

#include <algorithm>

namespace kv {

namespace {

constexpr int longest_machine_name = 30, remove_question = 149;
constexpr std::string_view last_machine = "ultima";

tregistry_key machines_of(const tmachine_limits& limits) {
  return open_registry_key(tsettings_root::user, settings_base, limits.key, true);
}

std::string typed_machine(const tdialog& dialog) {
  return std::string(trimmed(dialog.text(tanalysis_dialog::machine_combo).substr(0, longest_machine_name)));
}

}  // namespace

tanalysis_dialog::tanalysis_dialog(tui& ui, const tdisplay_units& units, const tfields& fields, int help_context,
                                   tmachine_limits limits, const tanalysis_subjects& subjects)
    : tdata_dialog(ui, units, fields, help_context), fields_(fields), limits_(std::move(limits)), subjects_(subjects) {}

void tanalysis_dialog::setup(tdialog& dialog) {
  tdata_dialog::setup(dialog);
  dialog.set_text_limit(machine_combo, longest_machine_name);
  dialog.enable(machining_button, !subjects_.machinings.empty());
  dialog.enable(sequence_button, !subjects_.sequences.empty());
  dialog.check(subjects_.machinings.empty() ? sequence_button : machining_button, true);
  list_subjects();
  list_machines();
}

bool tanalysis_dialog::notice(tdialog& dialog, int id, tnotice what) {
  const bool handled = tdata_dialog::notice(dialog, id, what);
  if (what == tnotice::selection_changed && id == machine_combo) analysis_machine_changed();
  if (what != tnotice::clicked) return handled;
  if (id == machining_button || id == sequence_button) list_subjects();
  else if (id == add_button) analysis_machine_add();
  else if (id == remove_button) analysis_machine_remove();
  follow_checks();
  return handled;
}

bool tanalysis_dialog::can_confirm() {
  const int entry = dialog().selected(subject_combo);
  if (entry < 0) return refuse(fault::value_missing, subject_combo);
  chosen_ = &offered()[dialog().entry_value(subject_combo, entry)];
  save_machine();
  return true;
}

const std::vector<tanalysis_subject>& tanalysis_dialog::offered() {
  return dialog().checked(sequence_button) ? subjects_.sequences : subjects_.machinings;
}

void tanalysis_dialog::list_subjects() {
  dialog().clear_entries(subject_combo);
  std::intptr_t index = 0;
  for (const tanalysis_subject& subject : offered()) dialog().add_entry(subject_combo, subject.name, index++);
  dialog().select(subject_combo, 0);
}

void tanalysis_dialog::list_machines() {
  tregistry_key machines = machines_of(limits_);
  for (std::string name = machines.first_subkey(); !name.empty(); name = machines.next_subkey())
    dialog().add_entry(machine_combo, name);
  load_machine(std::max(dialog().find_entry(machine_combo, machines.read_string(last_machine)), 0));
}

// The last one for an entry beyond the list; without any the fields stay.
void tanalysis_dialog::load_machine(int entry) {
  entry = std::min(entry, dialog().count(machine_combo) - 1);
  machine_ = entry < 0 ? "" : dialog().entry_text(machine_combo, entry);
  if (entry < 0) return dialog().set_text(machine_combo, "");
  dialog().select(machine_combo, entry);
  limits_.reset();
  read_settings(limits_.key + '\\' + machine_, limits_.values);
  for (const tfield& field : fields_) show_dialog_field(field.control);
  follow_checks();
}

void tanalysis_dialog::save_machine() {
  if (machine_.empty()) return;
  write_settings(limits_.key + '\\' + machine_, limits_.values);
  machines_of(limits_).write_string(last_machine, machine_);
}

void tanalysis_dialog::analysis_machine_changed() {
  const int entry = dialog().selected(machine_combo);
  if (entry < 0) return;
  if (!can_leave()) return dialog().select(machine_combo, dialog().find_entry(machine_combo, machine_));
  save_machine();
  load_machine(entry);
  machines_of(limits_).write_string(last_machine, machine_);
}

void tanalysis_dialog::analysis_machine_add() {
  const std::string name = typed_machine(dialog());
  if (name.empty() || dialog().find_entry(machine_combo, name) >= 0) return;
  if (name.find('\\') != name.npos) {
    refuse(fault::value_out_of_range, machine_combo);
    return;
  }
  machine_ = name;
  dialog().select(machine_combo, dialog().add_entry(machine_combo, name));
  if (can_leave()) save_machine();
}

void tanalysis_dialog::analysis_machine_remove() {
  const std::string name = typed_machine(dialog());
  if (name.empty() || message_box(ui(), remove_question, mb_yes_no | mb_question) != button_yes) return;
  const int entry = dialog().find_entry(machine_combo, name);
  if (entry < 0) return;
  machines_of(limits_).delete_key_tree(name);
  dialog().remove_entry(machine_combo, entry);
  load_machine(entry);
}

// A check box that is grey itself enables nothing.
void tanalysis_dialog::follow_checks() {
  for (const tfield& field : fields_)
    if (const auto* check = std::get_if<tcheck_binding>(&field.binding))
      for (const int id : check->enables)
        dialog().enable(id, dialog().checked(field.control) && dialog().enabled(field.control));
}

}  // namespace kv
