// The list of peripherals in the transfer window.
#include "common/dialogs/message_box.hpp"
#include "companions/transfer/window/port_dialog.hpp"
#include "companions/transfer/window/transfer_window.hpp"

#include <algorithm>

namespace kv {

void ttransfer_window::load_peripheral_list() {
  for (const std::string& name : peripherals_.names()) dialog().add_entry(peripheral_list, name);
}

void ttransfer_window::load_peripheral(std::string name) {
  name.resize(std::min<std::size_t>(name.size(), longest_peripheral_name));
  const int entry = dialog().find_entry(peripheral_list, name);
  name_ = entry < 0 ? name : dialog().entry_text(peripheral_list, entry);
  dialog().select(peripheral_list, entry);
  dialog().set_text(peripheral_list, name_);
  settings_ = peripherals_.load(name_);
  open_port();
}

// A new one begins with the settings of the current one.
void ttransfer_window::add_peripheral() {
  const std::string name = dialog().text(peripheral_list);
  if (name.empty()) return;
  if (dialog().find_entry(peripheral_list, name) < 0) {
    if (const int failed = peripherals_.save(name, settings_)) return ui_.errors.show_error(failed);
    dialog().add_entry(peripheral_list, name);
  }
  dialog().focus(peripheral_list);  // else the keyboard goes from Add, which turns grey, on to Remove
  load_peripheral(name);
}

void ttransfer_window::remove_peripheral() {
  constexpr int remove_it = 111;
  const int entry = dialog().find_entry(peripheral_list, name_);
  if (entry < 0 || message_box(ui_, remove_it, mb_yes_no | mb_question) != button_yes) return;
  if (const int failed = peripherals_.remove(name_)) return ui_.errors.show_error(failed);
  dialog().remove_entry(peripheral_list, entry);
  load_peripheral(dialog().entry_text(peripheral_list, std::max(entry - 1, 0)));
}

void ttransfer_window::configure_peripheral() {
  close_port();
  if (const auto changed = configure_port(ui_, mode_, name_, settings_)) {
    const int failed = name_.empty() ? 0 : peripherals_.save(name_, *changed);
    if (failed == 0) settings_ = *changed;
    ui_.errors.show_error(failed);
  }
  open_port();
}

}  // namespace kv
