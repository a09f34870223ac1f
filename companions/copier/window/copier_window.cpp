#include "companions/copier/window/copier_window.hpp"

#include "common/dialogs/message_box.hpp"
#include "common/faults.hpp"
#include "common/sequences/sequence_files.hpp"
#include "common/settings/registry.hpp"
#include "common/text/format.hpp"
#include "companions/copier/copy/program_copy.hpp"
#include "companions/shared/progress_window.hpp"
#include "platform/base/letters.hpp"
#include "platform/base/program.hpp"
#include "platform/gui/file_dialog.hpp"

#include <algorithm>

namespace kv {
namespace {

using enum tcopier_window::tcontrols;

constexpr int most_folders = 30;
constexpr int text_replace_it = 10, text_all_files = 28, text_copied = 133, text_bytes = 134;
constexpr int outcome = 120, folder_caption = 170, name_caption = 171;

const tdialog_use copier_use("KELVO_COPIER", 1006,
                             {100, 101, name_field, folder_list, machine_list, sequence_name_check, browse_button,
                              outcome, folder_caption, name_caption});

tregistry_key copier_settings(bool writable) {
  return open_registry_key(tsettings_root::user, settings_base, "Copiador", writable);
}

std::string folder_value(std::size_t entry) { return "dir" + std::to_string(entry + 1); }

tpath with_separator(const tpath& folder) {
  return folder.empty() || folder.native().ends_with('/') ? folder : tpath(folder.native() + '/');
}

}  // namespace

tcopier_window::tcopier_window(tui& ui, const std::vector<std::string>& arguments)
    : tsequence_window(ui, {copier_use, "kelvo_copier", "command_312", button_ok}, arguments),
      machines_(read_copier_machines(read_ini(program_file("kelvo_copier.ini")))) {}

void tcopier_window::fill() {
  const tregistry_key settings = copier_settings(false);
  while (folders_.size() < most_folders) {
    const tpath folder = settings.read_path(folder_value(folders_.size()));
    if (folder.empty()) break;
    folders_.push_back(folder);
    dialog().add_entry(folder_list, folder.text());
  }
  dialog().select(folder_list, settings.read_int("idx", 0));
  dialog().check(sequence_name_check, settings.read_bool("seq", false));
  for (const tcopier_machine& one : machines_) dialog().add_entry(machine_list, one.name);
  dialog().select(machine_list, settings.read_int("maq", 0));
}

void tcopier_window::closing() {
  tregistry_key settings = copier_settings(true);
  settings.write_int("maq", std::max(dialog().selected(machine_list), 0));
  settings.write_bool("seq", dialog().checked(sequence_name_check));
  settings.write_int("idx", dialog().selected(folder_list));
}

tcopier_machine tcopier_window::machine() const {
  const int entry = dialog().selected(machine_list);
  return entry < 0 ? tcopier_machine() : machines_.at(entry);
}

void tcopier_window::sequence_selected() {
  dialog().set_text(outcome, "");
  propose_name();
}

// A point in a sequence's own name begins no extension.
void tcopier_window::propose_name() {
  const auto sequence = chosen();
  if (!sequence) return;
  proposed_ = tpath(dialog().checked(sequence_name_check)
                        ? to_utf8(file_name_of_title(sequence->title())) + machine().ending()
                        : machine().output_name(cnc_file_name(sequence->document, sequence->number).name()));
  name_.set(dialog(), proposed_);
}

void tcopier_window::fit_name_to_machine() {
  name_.set(dialog(), tpath(machine().output_name(name_.get(dialog()).native())));
}

void tcopier_window::react(int id, tnotice what) {
  if (what == tnotice::selection_changed && id == machine_list)
    chosen() && name_.get(dialog()) == proposed_ ? propose_name() : fit_name_to_machine();
  if (what != tnotice::clicked || copying_) return;
  if (id == sequence_name_check) sequence_selected();
  if (id == browse_button) browse();
  if (id != button_ok) return;
  copying_ = true;
  ui_.errors.show_error(copy());
  copying_ = false;
}

void tcopier_window::browse() {
  tfile_question question{.filters = {{ui_text(ui_.texts, text_all_files), {"*"}}},
                          .folder = folder_.get(dialog()),
                          .name = name_.get(dialog()).native(),
                          .for_writing = true};
  const auto file = ask_for_file(&window(), question);
  if (!file) return;
  dialog().select(folder_list, -1);  // it may look like the chosen one
  folder_.set(dialog(), with_separator(file->folder()));
}

tpath tcopier_window::take_folder() {
  const int selected = dialog().selected(folder_list);
  const tpath folder = with_separator(selected >= 0 ? folders_.at(selected) : folder_.get(dialog()));
  if (folder.empty()) return folder;
  const auto form = [](const tpath& one) { return common_form(one.native()); };
  std::erase_if(folders_, [&](const tpath& listed) { return form(listed) == form(folder); });
  folders_.insert(folders_.begin(), folder);
  dialog().clear_entries(folder_list);
  tregistry_key settings = copier_settings(true);
  for (std::size_t entry = 0; entry < folders_.size(); ++entry) {
    dialog().add_entry(folder_list, folders_[entry].text());
    settings.write_path(folder_value(entry), folders_[entry]);
  }
  dialog().select(folder_list, 0);
  return folder;
}

int tcopier_window::copy() {
  const tchosen_sequence sequence = *chosen();
  dialog().set_text(outcome, "");
  fit_name_to_machine();
  const tpath folder = take_folder();
  tpath target;
  if (const int failed = copy_target(machine(), folder, name_.get(dialog()).native(), target)) {
    const int caption = folder.empty() ? folder_caption : name_caption;
    if (failed == fault::value_out_of_range) ui_.errors.set_error_text(" (" + dialog().text(caption) + ")");
    dialog().focus(folder.empty() ? folder_list : name_field);
    return failed;
  }
  if (file_exists(target) && message_box(ui_, text_replace_it, mb_yes_no | mb_question) != button_yes) return 0;
  const tcopier_machine for_machine = machine();
  std::int64_t copied = 0;
  tprogress_window progress(ui_, window(), target, text_copied);
  const int failed = copy_program(for_machine, cnc_file_name(sequence.document, sequence.number), target,
                                  [&](std::int64_t bytes) { progress.count(copied = bytes); });
  if (failed == 0)
    dialog().set_text(outcome, ui_text(ui_.texts, text_copied) + " " + int_to_str(copied) + " " +
                                   ui_text(ui_.texts, text_bytes) + ": " + tpath(target.name()).text());
  return failed;
}

}  // namespace kv
