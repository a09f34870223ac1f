#include "post/window/machine_dialog.hpp"

#include "common/dialogs/file_lists.hpp"
#include "common/dialogs/help.hpp"
#include "common/dialogs/message_box.hpp"
#include "common/sequences/sequence_files.hpp"
#include "common/text/format.hpp"
#include "platform/base/process.hpp"
#include "platform/base/program.hpp"
#include "post/window/dialog_job.hpp"

#include <algorithm>
#include <cstddef>

namespace kv {
namespace {

constexpr int document_list = 100, sequence_list = 101, comment_field = 102, number_field = 103, about_button = 999;
constexpr int first_help_context = 10000;

}  // namespace

tpost_dialog::tpost_dialog(const tpost_machine& machine, tui& ui, const tpath& document)
    : machine_(machine),
      ui_(ui),
      folder_(document.empty() ? current_folder() : full_path(document).folder()),
      first_document_(document.stem()) {}

void tpost_dialog::setup(tdialog& dialog) {
  if (machine_.description.program_number_limit > 0)
    dialog.set_text_limit(number_field, machine_.description.program_number_limit);
  if (machine_.description.comment_limit > 0) dialog.set_text_limit(comment_field, machine_.description.comment_limit);
  std::string_view name = machine_.description.name;
  load_controls(machine_, dialog, post_settings(name, false), post_ini_to_read(name));
  dialog.set_text(number_field, machine_.description.first_program_number);
  list_documents(dialog, first_document_);
}

void tpost_dialog::list_documents(tdialog& dialog, std::string_view selected) {
  documents_ = list_names(folder_, "*.ind");
  for (std::string& name : documents_) name = tpath(name).stem();
  list_files_to_listbox(dialog, document_list, documents_);
  int first = selected.empty() ? -1 : dialog.find_entry(document_list, tpath(std::string(selected)).text());
  dialog.select(document_list, first < 0 ? 0 : first);
  list_sequences(dialog);
}

tpath tpost_dialog::document(const tdialog& dialog) const {
  int selected = dialog.selected(document_list);
  return selected < 0 ? tpath() : folder_ / (documents_.at(static_cast<std::size_t>(selected)) + ".kvr");
}

void tpost_dialog::list_sequences(tdialog& dialog) {
  dialog.clear_entries(sequence_list);
  tpath path = document(dialog);
  for (int number = 1; !path.empty() && number <= tseq_list::most; ++number) {
    std::string name = read_sequence_name(path, number);
    if (!name.empty() && read_seq_header(path, number) == machine_.description.process)
      dialog.add_entry(sequence_list, name, number);
  }
  dialog.select(sequence_list, 0);
  propose_comment(dialog);
}

void tpost_dialog::propose_comment(tdialog& dialog) {
  int selected = dialog.selected(sequence_list);
  std::string comment;
  if (selected >= 0)
    comment = proposed_comment(tpath(document(dialog).stem()).text(), dialog.entry_text(sequence_list, selected),
                               machine_.description.comment_limit);
  dialog.set_text(comment_field, comment);
  dialog.enable(button_ok, selected >= 0);
  for (const tpost_controls& controls : machine_.description.controls)
    if (controls.sequence_chosen) controls.sequence_chosen(dialog);
}

bool tpost_dialog::notice(tdialog& dialog, int id, tnotice what) {
  if (what == tnotice::selection_changed && id == document_list) list_sequences(dialog);
  if (what == tnotice::selection_changed && id == sequence_list) propose_comment(dialog);
  if (what == tnotice::double_clicked && (id == document_list || id == sequence_list) && dialog.enabled(button_ok))
    can_close(dialog);  // and stays open for the next one
  if (what == tnotice::clicked)
    for (const tpost_controls& controls : machine_.description.controls)
      if (controls.clicked) controls.clicked(dialog, id);
  if (what == tnotice::clicked && id == button_help) show_help(first_help_context + machine_.description.help_number);
  if (what == tnotice::clicked && id == about_button)
    show_version_box(ui_, KELVORANE_MAJOR, KELVORANE_MINOR, machine_.description.about_number);
  return false;
}

bool tpost_dialog::can_close(tdialog& dialog) {
  int selected = dialog.selected(sequence_list);
  if (selected < 0) return false;
  auto number = static_cast<int>(dialog.entry_value(sequence_list, selected));
  tpost_job job = make_job(machine_, dialog, ui_.texts, document(dialog), number);
  job.program_number = dialog.text(number_field);
  const std::string comment = job.comment = comment_strip_accents(dialog.text(comment_field));
  job.company = read_company_name();
  job.chord_tolerance = open_registry_key(tsettings_root::user, settings_base, "Ambiente", false)
                            .read_real("desvio", job.chord_tolerance);
  job.ini = post_ini_to_read(machine_.description.name);
  tpost_error error = run_post(machine_, job);
  if (error.control == 0) save_controls(dialog);
  if (error.number != 0) {
    show_failure(dialog, job, error);
    return false;
  }
  dialog.set_text(number_field, job.program_number);
  if (job.comment != comment) dialog.set_text(comment_field, job.comment);
  save_options(dialog);
  return after_run(dialog, job);
}

void tpost_dialog::show_failure(tdialog& dialog, const tpost_job& job, const tpost_error& error) {
  ui_.errors.set_error_text(job.operation);
  ui_.errors.show_error(error.number);
  if (error.control != 0) dialog.focus(error.control);
}

void tpost_dialog::save_controls(const tdialog& dialog) const {
  std::string_view name = machine_.description.name;
  tregistry_key key = post_settings(name, true);
  for (const tpost_controls& controls : machine_.description.controls) {
    if (controls.save) controls.save(dialog, key);
    if (controls.save_ini) change_post_ini(name, [&](tini& changed) { controls.save_ini(dialog, changed); });
  }
}

void tpost_dialog::save_options(const tdialog& dialog) const {
  tregistry_key key = post_settings(machine_.description.name, true);
  for (int id = first_option; id <= last_option; ++id)
    if (dialog.has(id) && std::ranges::count(machine_.description.unkept_options, id) == 0)
      key.write_bool(option_name(id), dialog.checked(id));
}

bool tpost_dialog::after_run(const tdialog& dialog, const tpost_job& job) {
  enum { close = 0, ask = 2 };
  constexpr int another_sequence = 150;
  tregistry_key key = open_registry_key(tsettings_root::user, settings_base, "PosProc", false);
  std::string sequence = dialog.entry_text(sequence_list, dialog.selected(sequence_list));
  auto edit = [&](const char* what) {
    start_program(program_folder() / "kelvo_editor",
                  {job.document.native(), to_utf8(sequence), what, int_to_str(job.sequence_number)});
  };
  if (key.read_bool("cnc", true)) edit("CNC");
  if (machine_.description.writes_report && key.read_bool("rel", false)) edit("REL");
  int then = key.read_int("repete", close);
  if (then != ask) return then == close;
  return message_box(ui_, ui_text(ui_.texts, another_sequence), "", mb_yes_no | mb_question) == button_no;
}

}  // namespace kv
