#include "common/dialogs/data_dialog.hpp"

#include "common/dialogs/help.hpp"
#include "common/dialogs/standard_buttons.hpp"

#include <algorithm>
#include <iterator>

namespace kv {

namespace {

// The labels of each unit are numbered from here on, without a gap.
constexpr int first_unit_labels[] = {200, 300, 400, 700, 800, 900};
constexpr int first_pick_button = 500;

std::vector<int> controls_of(const tfield& field) {
  auto* choice = std::get_if<tchoice_binding>(&field.binding);
  if (!choice) return {field.control};
  std::vector<int> controls;
  for (auto [id, value] : choice->buttons) controls.push_back(id);
  return controls;
}

bool has_control(const tfield& field, int control) { return std::ranges::count(controls_of(field), control) > 0; }

}  // namespace

void tdata_dialog::setup(tdialog& dialog) {
  dialog_ = &dialog;
  for (std::size_t unit = 0; unit < units_.names.size(); ++unit)
    for (int id = first_unit_labels[unit]; !units_.names[unit].empty() && dialog.has(id); ++id)
      dialog.set_text(id, units_.names[unit]);
  for (const tfield& field : fields_) show_field(field, dialog, units_, ui_.texts);
  follow_choices();
  forget_changes();
}

bool tdata_dialog::notice(tdialog& dialog, int id, tnotice what) {
  bool clicked = what == tnotice::clicked;
  if (clicked || what == tnotice::text_changed || what == tnotice::selection_changed) note_change(id);
  if (clicked && id == button_help) {
    show_help(help_context_);
    return true;
  }
  if (clicked && id == button_mouse) {
    if (validate_dialog_fields() == 0) dialog.end(button_mouse);
    return true;
  }
  for (const tfield& field : fields_)
    if (auto* check = std::get_if<tcheck_binding>(&field.binding); clicked && check && field.control == id)
      for (int other : check->enables) dialog.enable(other, dialog.checked(id));
  follow_choices();
  return false;
}

void tdata_dialog::follow_choices() {
  for (const tfield& field : fields_)
    if (dialog_ && std::holds_alternative<tcaption_binding>(field.binding))
      show_field(field, *dialog_, units_, ui_.texts);
}

bool tdata_dialog::can_leave() {
  int wrong = validate_dialog_fields();
  return wrong == 0 || refuse(0, wrong);
}

void tdata_dialog::show_dialog_field(int control) {
  for (const tfield& field : fields_)
    if (has_control(field, control)) show_field(field, *dialog_, units_, ui_.texts);
  note_change(control);
}

bool tdata_dialog::read(const tfield& field) {
  int error = read_field(field, *dialog_, units_);
  if (error != 0) ui_.errors.show_error(error);
  return error == 0;
}

bool tdata_dialog::read_dialog_field(int control) {
  return std::ranges::all_of(fields_, [&](const tfield& field) { return !has_control(field, control) || read(field); });
}

int tdata_dialog::validate_dialog_fields() {
  auto usable = [&](int id) { return dialog_->visible(id) && dialog_->enabled(id); };
  for (const tfield& field : fields_)
    if (std::ranges::any_of(controls_of(field), usable) && !read(field)) return field.control;
  return 0;
}

bool tdata_dialog::refuse(int error, int control) {
  if (error != 0) ui_.errors.show_error(error);
  dialog_->focus(control);
  dialog_->select_all(control);
  return false;
}

void tdata_dialog::note_change(int control) {
  for (std::size_t i = 0; i < fields_.size(); ++i)
    if (has_control(fields_[i], control)) changed_[i] = true;
}

bool tdata_dialog::is_changed(int control) const {
  for (std::size_t i = 0; i < fields_.size(); ++i)
    if (changed_[i] && has_control(fields_[i], control)) return true;
  return false;
}

void tdata_dialog::forget_changes() { changed_.assign(fields_.size(), false); }

void tdata_dialog::give_changes(const tfields& others, const std::vector<std::vector<int>>& groups) const {
  const auto changed = [this](int control) { return is_changed(control); };
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    const auto takes_along = [&](const std::vector<int>& group) {
      return std::ranges::count(group, fields_[i].control) > 0 && std::ranges::any_of(group, changed);
    };
    if (changed_[i] || std::ranges::any_of(groups, takes_along)) copy_field(fields_[i], others[i]);
  }
}

void tcommand_dialog::setup(tdialog& dialog) {
  tdata_dialog::setup(dialog);
  if (int target = std::exchange(picking_.paste_target, 0)) dialog.paste_into(target);
}

bool tcommand_dialog::notice(tdialog& dialog, int id, tnotice what) {
  if (tdata_dialog::notice(dialog, id, what)) return true;
  if (what != tnotice::clicked || id < first_pick_button || !can_leave()) return false;
  picking_.window.post_command(picking_.command, id - pick_button_distance);
  dialog.end(result_picking);
  return true;
}

}  // namespace kv
