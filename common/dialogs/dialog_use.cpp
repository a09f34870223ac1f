#include "common/dialogs/dialog_use.hpp"

#include "common/dialogs/standard_buttons.hpp"

#include <algorithm>
#include <initializer_list>
#include <iterator>
#include <map>
#include <set>
#include <utility>

namespace kv {

namespace {

std::vector<const tdialog_use*>& uses() {
  static std::vector<const tdialog_use*> all;
  return all;
}

class tfault_finder {
 public:
  explicit tfault_finder(const tdialog_description& dialog) {
    add(dialog.content);
    for (const tcontrol_description& button : dialog.buttons) add(button);
  }

  void expect(int id, std::initializer_list<tcontrol> kinds = {}) {
    auto found = controls_.find(id);
    if (found == controls_.end()) return add_fault(id, "is missing");
    if (kinds.size() > 0 && std::ranges::count(kinds, found->second.kind) == 0) add_fault(id, "is of the wrong kind");
  }

  void expect(const tfield& field) {
    using enum tcontrol;
    if (auto* choice = std::get_if<tchoice_binding>(&field.binding)) return expect(*choice);
    if (std::holds_alternative<std::vector<tfield_value>>(field.binding))
      return expect(field.control, {edit, label, editable_combo});
    if (std::holds_alternative<tentry_binding>(field.binding))
      return expect(field.control, {combo, editable_combo, list});
    if (auto* check_box = std::get_if<tcheck_binding>(&field.binding)) {
      expect(field.control, {check});
      for (int id : check_box->enables) expect(id);
      return;
    }
    expect(field.control);
    for (const tcaption_text& text : std::get<tcaption_binding>(field.binding).texts)
      expect(text.button, {radio, check});
  }

  // Units are written into labels with consecutive numbers.
  void expect_no_gaps() {
    for (auto [id, control] : controls_)
      if (control.is_unit && id % 100 != 0 && !controls_.contains(id - 1))
        add_fault(id, "never gets its unit: the number before it is missing");
  }

  std::vector<std::string> faults;

 private:
  struct tfound {
    tcontrol kind;
    int choice = 0;
    bool is_unit = false;
  };

  void add(const tdialog_item& item) {
    if (item.kind == tdialog_item::tkind::control) return add(item.control);
    controls_[item.id] = {tcontrol::label};
    for (const tdialog_item& inner : item.items) add(inner);
  }
  void add(const tcontrol_description& control) {
    controls_[control.caption_id] = {tcontrol::label};
    controls_[control.unit_id] = {.kind = tcontrol::label, .is_unit = control.unit_id != 0};
    controls_[control.pick_id] = {tcontrol::button};
    controls_[control.id] = {control.kind, control.choice};
  }

  // The radio buttons of a choice exclude each other, and no others.
  void expect(const tchoice_binding& choice) {
    for (auto [id, value] : choice.buttons) expect(id, {tcontrol::radio});
    int number = controls_[choice.buttons.front().first].choice;
    for (auto [id, control] : controls_) {
      bool chosen = std::ranges::count(choice.buttons, id, [](const auto& button) { return button.first; }) > 0;
      if (control.kind == tcontrol::radio && chosen != (control.choice == number))
        add_fault(id, "stands in another choice");
    }
  }

  void add_fault(int id, std::string_view what) { faults.push_back(std::to_string(id).append(" ").append(what)); }

  std::map<int, tfound> controls_;
};

void add_numbers(const tfield& field, std::set<int>& numbers) {
  numbers.insert(field.control);
  if (auto* choice = std::get_if<tchoice_binding>(&field.binding))
    for (auto [id, value] : choice->buttons) numbers.insert(id);
}

void add_numbers(const tdialog_item& item, std::set<int>& numbers) {
  if (item.kind == tdialog_item::tkind::control && item.control.kind != tcontrol::label)
    numbers.insert(item.control.id);
  for (const tdialog_item& inner : item.items) add_numbers(inner, numbers);
}

}  // namespace

tdialog_use::tdialog_use(std::string_view dialog, int help, std::vector<int> others, std::function<tfields()> bound)
    : name(dialog), help_context(help), controls(std::move(others)), fields(std::move(bound)) {
  uses().push_back(this);
}

tdialog_use::~tdialog_use() { std::erase(uses(), this); }

const std::vector<const tdialog_use*>& dialog_uses() { return uses(); }

std::vector<std::string> faults_of(const tdialog_use& use, const tdialog_description& dialog) {
  tfault_finder finder(dialog);
  for (const tfield& field : use.fields()) finder.expect(field);
  for (int id : use.controls) finder.expect(id);
  finder.expect_no_gaps();
  return finder.faults;
}

std::vector<int> controls_without_use(const tdialog_description& dialog, std::span<const tdialog_use* const> all) {
  std::set<int> used{0};
  for (const tdialog_use* use : all) {
    used.insert(use->controls.begin(), use->controls.end());
    for (const tfield& field : use->fields()) add_numbers(field, used);
  }
  std::set<int> found;
  add_numbers(dialog.content, found);
  for (const tcontrol_description& button : dialog.buttons)
    if (button.id > button_no && button.id != button_help) found.insert(button.id);
  std::vector<int> unused;
  std::ranges::set_difference(found, used, std::back_inserter(unused));
  return unused;
}

}  // namespace kv
