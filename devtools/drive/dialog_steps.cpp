// Steps that work and read the newest open dialog.
#include "common/dialogs/standard_buttons.hpp"
#include "common/text/format.hpp"
#include "devtools/drive/driver.hpp"
#include "platform/base/codepage.hpp"

#include <algorithm>
#include <span>

namespace kv {

namespace {

tdialog& with_control(topen_dialog& open, int id) {
  tdialog* dialog = open.controls();
  if (!dialog || !dialog->has(id)) throw tstep_error("no control " + int_to_str(id));
  return *dialog;
}

tdialog& with_usable_control(topen_dialog& open, int id) {
  tdialog& dialog = with_control(open, id);
  if (!dialog.visible(id)) throw tstep_error("control " + int_to_str(id) + " is hidden");
  if (!dialog.enabled(id)) throw tstep_error("control " + int_to_str(id) + " is disabled");
  return dialog;
}

bool is_number(std::string_view word) { return !word.empty() && word.find_first_not_of("0123456789") == word.npos; }

// -1 when there is none.
int entry_named(const tdialog& dialog, int id, const std::string& word) {
  if (is_number(word)) return whole_of(word) <= dialog.count(id) ? whole_of(word) - 1 : -1;
  const std::string text = from_utf8(unquoted(word));
  for (int entry = 0; entry < dialog.count(id); ++entry)
    if (dialog.entry_text(id, entry) == text) return entry;
  return -1;
}

void choose_entries(tdialog& dialog, int id, const std::string& value) {
  bool first = true;
  for (const std::string& word : split_words(value, '|')) {
    const int entry = entry_named(dialog, id, word);
    if (entry < 0) throw tstep_error("control " + int_to_str(id) + " has no entry " + word);
    std::exchange(first, false) ? dialog.choose(id, entry) : dialog.choose_also(id, entry);
  }
}

void set_control(topen_dialog& open, int id, const std::string& value) {
  tdialog& dialog = with_usable_control(open, id);
  switch (open.kind_of(id).value_or(tcontrol::label)) {
    case tcontrol::editable_combo:
      if (entry_named(dialog, id, value) >= 0) return dialog.choose(id, entry_named(dialog, id, value));
      [[fallthrough]];
    case tcontrol::edit:
      return dialog.type(id, from_utf8(unquoted(value)));
    case tcontrol::check:
      if (dialog.checked(id) != (whole_of(value) != 0)) dialog.click(id);
      return;
    case tcontrol::radio:
      if (whole_of(value) != 0) return dialog.click(id);
      if (dialog.checked(id)) throw tstep_error("radio button " + int_to_str(id) + " goes off by another one only");
      return;
    case tcontrol::updown:
    case tcontrol::scroll_bar:
      return dialog.choose(id, whole_of(value));
    case tcontrol::combo:
    case tcontrol::list:
      return choose_entries(dialog, id, value);
    default:
      throw tstep_error("control " + int_to_str(id) + " takes no value");
  }
}

void set_controls(topen_dialog& open, std::span<const std::string> words) {
  for (const std::string& word : words) {
    const std::size_t sign = word.find('=');
    if (sign == std::string::npos) throw tstep_error(word + " is not ID=VALUE");
    set_control(open, whole_of(word.substr(0, sign)), word.substr(sign + 1));
  }
}

void press_control(topen_dialog& open, int id) {
  if (id == button_cancel && open.name() == "FILE") return open.cancel_file();
  if (id == button_cancel && !open.controls()->has(id)) return open.controls()->click(id);  // closes its window
  with_usable_control(open, id).click(id);
}

void press(tdriver& driver, const tdrive_step& step) {
  const auto open = driver.newest_dialog();
  const int id = whole_of(step.word(0));
  step.has("double") ? with_usable_control(*open, id).double_click(id) : press_control(*open, id);
}

std::shared_ptr<topen_dialog> dialog_named(tdriver& driver, const std::string& name) {
  const auto open = driver.newest_dialog();
  if (open->name() != name) throw tstep_error("the open dialog is not " + name);
  return open;
}

void answer(tdriver& driver, const tdrive_step& step) {
  const auto open = dialog_named(driver, step.word(0));
  const auto arrow = std::ranges::find(step.words, "->");
  const int button = arrow == step.words.end() ? button_ok : whole_of(step.word(arrow - step.words.begin() + 1));
  set_controls(*open, {step.words.begin() + 1, arrow});
  press_control(*open, button);
}

void file(tdriver& driver, const tdrive_step& step) {
  const int filter = step.words.size() > 1 ? whole_of(step.word(1)) : 0;
  dialog_named(driver, "FILE")->type_file(driver.path_of(step.word(0)), filter);
}

std::string value_of(const tdialog& dialog, int id, tcontrol kind) {
  const std::string entry = int_to_str(dialog.selected(id) + 1) + " ";
  switch (kind) {
    case tcontrol::check:
    case tcontrol::radio:
      return int_to_str(dialog.checked(id));
    case tcontrol::updown:
    case tcontrol::scroll_bar:
      return int_to_str(dialog.position(id));
    case tcontrol::combo:
    case tcontrol::editable_combo:
      return entry + quoted_text(dialog.text(id));
    case tcontrol::list:
      return entry + quoted_text(dialog.entry_text(id, dialog.selected(id)));
    default:
      return quoted_text(dialog.text(id));
  }
}

void read(tdriver& driver, const tdrive_step& step) {
  const auto open = driver.newest_dialog();
  for (const std::string& word : step.words) {
    const int id = whole_of(word);
    const tdialog& dialog = with_control(*open, id);
    print("read " + word + " " + value_of(dialog, id, open->kind_of(id).value_or(tcontrol::label)) +
          (dialog.enabled(id) ? "" : " disabled") + (dialog.visible(id) ? "" : " hidden"));
  }
}

void entries(tdriver& driver, const tdrive_step& step) {
  const int id = whole_of(step.word(0));
  const tdialog& dialog = with_control(*driver.newest_dialog(), id);
  for (int entry = 0; entry < dialog.count(id); ++entry)
    print("entry " + int_to_str(entry + 1) + " " + quoted_text(dialog.entry_text(id, entry)) +
          (dialog.entry_selected(id, entry) ? " selected" : ""));
}

void focused(tdriver& driver, const tdrive_step&) {
  const tdialog* dialog = driver.newest_dialog()->controls();
  if (!dialog) throw tstep_error("the dialog has no controls");
  print("focused " + int_to_str(dialog->focused()));
}

const tsteps steps{
    {"set", [](tdriver& driver, const tdrive_step& step) { set_controls(*driver.newest_dialog(), step.words); }},
    {"press", press},
    {"answer", answer},
    {"file", file},
    {"read", read},
    {"entries", entries},
    {"focused", focused},
};

}  // namespace

}  // namespace kv
